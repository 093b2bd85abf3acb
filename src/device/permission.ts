/** What the member has allowed, and whether the system would show its question again. */
export interface Permission {
  status: 'granted' | 'denied' | 'undetermined';
  canAskAgain: boolean;
}

/** What came of a request. */
export interface PermissionAnswer extends Permission {
  /** False where the system refused by itself and showed the member nothing. */
  wasAsked: boolean;
}

/** Keeps of a platform's answer only what the app reads. */
export function toPermission(answer: { status: string; canAskAgain: boolean }): Permission {
  const known = answer.status === 'granted' || answer.status === 'denied';
  return { status: known ? (answer.status as Permission['status']) : 'undetermined', canAskAgain: answer.canAskAgain };
}
