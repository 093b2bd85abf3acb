/** Puts the service client where a journey can call it without any screen. */
import {
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
} from '../src/services/accountLock';
import { fetchAppBootstrap } from '../src/services/appBootstrap';
import { fetchDailyQuiz, fetchDailyStatus } from '../src/services/dailyApi';
import { fetchMatchingBadgeCounts } from '../src/services/matchingApi';
import { getPrivacyStatus } from '../src/services/privacyApi';
import { authFetch } from '../src/services/requestRoad';
import { syncBlockedRelationshipCache } from '../src/services/safetyApi';
import { logOutOnServer, whenLogoutsTold } from '../src/services/serverLogout';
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
  isForegroundPresenceOnSocket,
  loginUser,
  logOutOnServer,
  pauseWebSocket,
  refreshSessionShared,
  runSessionTokenReissue,
  saveSession,
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
  syncBlockedRelationshipCache,
  whenLogoutsTold,
  /** What the handlers of a journey heard. */
  told: [] as string[],
};

declare global {
  var servicesLab: typeof lab;
}
globalThis.servicesLab = lab;
