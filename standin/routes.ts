import { accountRoutes } from './accountRoutes';
import { appRoutes } from './appRoutes';
import { authRoutes } from './authRoutes';
import { dailyRoutes } from './dailyRoutes';
import { datePoolRoutes } from './datePoolRoutes';
import { dateRoutes } from './dateRoutes';
import { doorRoutes } from './doorRoutes';
import { emailRoutes } from './emailRoutes';
import type { Route } from './http';
import { inboxRoutes } from './inboxRoutes';
import { likeRoutes } from './likeRoutes';
import { matchingRoutes } from './matchingRoutes';
import { matchRoutes } from './matchRoutes';
import { meetChatRoutes } from './meetChatRoutes';
import { meetRoutes } from './meetRoutes';
import { messageRoutes } from './messageRoutes';
import { photoRoutes } from './photoRoutes';
import { privacyRoutes } from './privacyRoutes';
import { profileRoutes } from './profileRoutes';
import { questionRoutes } from './questionRoutes';
import { recoveryRoutes } from './recoveryRoutes';
import { safetyRoutes } from './safetyRoutes';
import { signupQuestionRoutes } from './signupQuestionRoutes';
import { songRoutes } from './songRoutes';
import { stickerRoutes } from './stickerRoutes';
import { ticketPaymentRoutes } from './ticketPaymentRoutes';
import { uploadRoutes } from './uploads';
import { verificationRoutes } from './verificationRoutes';

/** Every call that is answered. The first route that fits wins: "/profiles/me" stands before "/profiles/:id". */
export const ROUTES: readonly Route[] = [
  ...accountRoutes,
  ...appRoutes,
  ...authRoutes,
  ...dailyRoutes,
  // "/dates/free-times" stands before "/dates/:id".
  ...signupQuestionRoutes,
  // Before the calls of one date: "/dates/:id" also takes "/dates/popup".
  ...datePoolRoutes,
  ...dateRoutes,
  ...doorRoutes,
  ...emailRoutes,
  ...inboxRoutes,
  ...likeRoutes,
  ...matchingRoutes,
  ...matchRoutes,
  ...meetChatRoutes,
  // Behind all other "/events/…" routes: it also takes "/events/:id".
  ...meetRoutes,
  ...messageRoutes,
  ...photoRoutes,
  ...privacyRoutes,
  ...profileRoutes,
  ...questionRoutes,
  ...recoveryRoutes,
  ...safetyRoutes,
  ...songRoutes,
  ...stickerRoutes,
  ...ticketPaymentRoutes,
  ...uploadRoutes,
  ...verificationRoutes,
];
