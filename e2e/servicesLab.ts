/** Puts the service client where a journey can call it without any screen. */

import { syncBlockedRelationshipCache } from '../src/people/blocks';
import { fetchAppBootstrap } from '../src/services/api/appBootstrap';
import { fetchDailyQuiz, fetchDailyStatus } from '../src/services/api/dailyApi';
import { getPrivacyStatus } from '../src/services/api/privacyApi';
import { getProfileStatusBundle } from '../src/services/api/statusBundle';
import { fetchMatchingBadgeCounts } from '../src/services/api/tabBadgesApi';
import { authFetch } from '../src/services/requests/requestRoad';
import {
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
} from '../src/services/session/accountHandlers';
import { logoutOnServer, whenLogoutsTold } from '../src/services/session/serverLogout';
import { clearSession, getSession, saveSession } from '../src/services/session/sessionStore';
import { loginUser } from '../src/services/session/signInCalls';
import { refreshSessionShared } from '../src/services/session/tokenRefresh';
import { adoptReissuedSessionTokens, runSessionTokenReissue } from '../src/services/session/tokenReissue';
import {
  addWsHandler,
  disconnectWebSocket,
  ensureWsConnected,
  isForegroundPresenceOnSocket,
  pauseWebSocket,
} from '../src/services/webSocket';

const lab = {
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
  logoutOnServer,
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
