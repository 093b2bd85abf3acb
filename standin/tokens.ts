import { createHmac, randomBytes, randomUUID } from 'node:crypto';

const ACCESS_SECONDS = 60 * 60;

interface Grant {
  memberId: number;
  accessToken: string;
  expiresAt: number;
  revoked: boolean;
}

/** Signed access tokens, each with one refresh token that works once. */
export interface Tokens {
  issue(memberId: number): { accessToken: string; refreshToken: string };
  /** Null for a token that is unknown, expired or revoked. */
  memberOf(accessToken: string): number | null;
  isRevoked(accessToken: string): boolean;
  /** Names the member of a refresh token; null when it is in use no more. */
  holderOf(refreshToken: string): number | 'revoked' | null;
  /** Takes a refresh token out of use. */
  redeem(refreshToken: string): void;
  revoke(refreshToken: string): void;
  revokeAll(memberId: number): void;
  /** From now on every access token of the member is too old. */
  expireAll(memberId: number): void;
}

export function createTokens(): Tokens {
  const secret = randomBytes(32);
  const byAccessToken = new Map<string, Grant>();
  const byRefreshToken = new Map<string, Grant>();

  const sign = (payload: object): string => {
    const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
    const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(payload)}`;
    return `${content}.${createHmac('sha256', secret).update(content).digest('base64url')}`;
  };
  const change = (memberId: number, changes: Partial<Grant>) => {
    for (const grant of byAccessToken.values()) if (grant.memberId === memberId) Object.assign(grant, changes);
  };

  return {
    issue(memberId) {
      const now = Math.floor(Date.now() / 1000);
      const expires = now + ACCESS_SECONDS;
      const accessToken = sign({ sub: String(memberId), iat: now, exp: expires, jti: randomUUID() });
      const refreshToken = randomBytes(24).toString('base64url');
      const grant = { memberId, accessToken, expiresAt: expires * 1000, revoked: false };
      byAccessToken.set(accessToken, grant);
      byRefreshToken.set(refreshToken, grant);
      return { accessToken, refreshToken };
    },
    memberOf(accessToken) {
      const grant = byAccessToken.get(accessToken);
      return grant && !grant.revoked && grant.expiresAt > Date.now() ? grant.memberId : null;
    },
    isRevoked: (accessToken) => byAccessToken.get(accessToken)?.revoked ?? false,
    holderOf(refreshToken) {
      const grant = byRefreshToken.get(refreshToken);
      return grant?.revoked ? 'revoked' : (grant?.memberId ?? null);
    },
    // The access token of the pair goes on until it expires: calls under way still carry it.
    redeem: (refreshToken) => void byRefreshToken.delete(refreshToken),
    revoke(refreshToken) {
      const grant = byRefreshToken.get(refreshToken);
      if (grant) grant.revoked = true;
    },
    revokeAll: (memberId) => change(memberId, { revoked: true }),
    expireAll: (memberId) => change(memberId, { expiresAt: 0 }),
  };
}
