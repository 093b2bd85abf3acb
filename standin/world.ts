import { createTokens, type Tokens } from './tokens';

/** A member as the service knows one. */
export interface Member {
  id: number;
  email: string | null;
  username: string | null;
  password: string | null;
  authMethod: 'email' | 'username' | 'social';
  emailVerified: boolean;
  accountVerified: boolean;
  faceVerified: boolean;
  requiresProfileVerification: boolean;
  profileVerificationPrechecked: boolean;
  recoverySetupCompleted: boolean;
  status: 'active' | 'suspended' | 'banned';
  firstName: string;
}

/** Everything that the service remembers; gone when it stops. */
export interface World {
  members: Member[];
  tokens: Tokens;
  /** Answers that a test asked for in place of the real ones. */
  faults: Fault[];
}

export interface Fault {
  /** The start of the paths that it meets. */
  path: string;
  method?: string;
  times: number;
  delayMs?: number;
  status?: number;
  body?: unknown;
}

export const createWorld = (members: Member[]): World => ({ members, tokens: createTokens(), faults: [] });

/** A member for whom no gate stands, but for what is given. */
export const newMember = (given: Partial<Member> & Pick<Member, 'id'>): Member => ({
  email: null,
  username: null,
  password: null,
  authMethod: given.username && !given.email ? 'username' : 'email',
  emailVerified: true,
  accountVerified: true,
  faceVerified: false,
  requiresProfileVerification: false,
  profileVerificationPrechecked: true,
  recoverySetupCompleted: true,
  status: 'active',
  firstName: '',
  ...given,
});

export const accountKeyOf = (member: Member): string => member.email ?? `username:${member.username}`;
