/** Puts the service client where a journey can call it without any screen. */
import { logoutOnServer } from '../src/services/accountApi';
import {
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
} from '../src/services/accountLock';
import { fetchAppBootstrap } from '../src/services/appBootstrap';
import { invalidateAuthSessionScope } from '../src/services/authScope';
import { fetchDailyQuiz, fetchDailyStatus } from '../src/services/dailyApi';
import { fetchMatchingBadgeCounts } from '../src/services/matchingApi';
import { getPrivacyStatus } from '../src/services/privacyApi';
import { authFetch } from '../src/services/requestRoad';
import { syncBlockedRelationshipCache } from '../src/services/safetyApi';
import { clearSession, getSession, saveSession } from '../src/services/sessionStore';
import { loginUser } from '../src/services/signInCalls';
import { getProfileStatusBundle } from '../src/services/statusBundle';
import { refreshSessionShared } from '../src/services/tokenRefresh';
import { adoptReissuedSessionTokens, runSessionTokenReissue } from '../src/services/tokenReissue';
import {
  addWsHandler,
  disconnectWebSocket,
  ensureWsConnected,
  isForegroundPresenceOnSocket,
  pauseWebSocket,
} from '../src/services/webSocket';

export const lab = {
  addWsHandler,
  adoptReissuedSessionTokens,
  authFetch,
  clearSession,
  disconnectWebSocket,
  ensureWsConnected,
  fetchAppBootstrap,
  fetchDailyQuiz,
  fetchDailyStatus,
  fetchMatchingBadgeCounts,
  getProfileStatusBundle,
  getPrivacyStatus,
  getSession,
  invalidateAuthSessionScope,
  isForegroundPresenceOnSocket,
  loginUser,
  logoutOnServer,
  pauseWebSocket,
  refreshSessionShared,
  runSessionTokenReissue,
  saveSession,
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
  syncBlockedRelationshipCache,
  /** What the handlers of a journey heard. */
  told: [] as string[],
};

declare global {
  var servicesLab: typeof lab;
}
globalThis.servicesLab = lab;
