export type AppStateName = 'active' | 'inactive' | 'background' | 'unknown';
