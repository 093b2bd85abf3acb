/** The local service of this repository, under the name that its replies use: "adb reverse" brings it to the phone. */
export const DEFAULT_SERVICE_ORIGIN = 'https://localhost:4343';
