import type { NavigatorScreenParams } from '@react-navigation/native';
import type { ChatRouteParams } from '../../chat/chatRouteParams';
import type { FullProfileParams } from '../../discovery/FullProfileScreen';
import type { MatchProfileParams } from '../../matches/MatchProfileScreen';
import type { MeetupLimits } from '../../meets/hosting/meetupsApi';
import type { DateAsk } from '../../services/api/dateRecords';

export type TabRoutes = {
  Daily: undefined;
  Explore: undefined;
  /** A new time asks the tab to show its dates. */
  Meets: { openDates?: number } | undefined;
  Likes: undefined;
  Matches: undefined;
  Profile: undefined;
};

export type TabName = keyof TabRoutes;

interface ForgotPasswordParams {
  mode?: 'reset_password' | 'set_password' | 'username_recovery';
  prefillEmail?: string;
}

export type SignedOutRoutes = {
  WelcomeIntro: undefined;
  Login: undefined;
  Signup: undefined;
  EmailLogin: undefined;
  UsernameLogin: { username?: string } | undefined;
  EmailSignup: undefined;
  UsernameSignup: undefined;
  ForgotPassword: ForgotPasswordParams | undefined;
  Terms: undefined;
};

/** Where the signed-out screens can begin. */
export type AuthEntryScreen = 'WelcomeIntro' | 'Login' | 'Signup';

export type MainRoutes = {
  Home: NavigatorScreenParams<TabRoutes> | undefined;
  Chat: ChatRouteParams;
  GoldReachOut: { reachOutId: number; userId?: number; name?: string; photoUrl?: string };
  Inbox: undefined;
  MeetEvent: { eventId: number };
  MeetCheckout: { eventId: number; title?: string; priceLabel?: string };
  MeetTicket: { eventId: number; title?: string };
  MeetChat: { eventId: number; title?: string };
  SuggestMeetup: { limits?: MeetupLimits } | undefined;
  DateFind: { city?: string; slotAt?: string } | undefined;
  DateSlot: { dateId: number };
  DateAsk: { askId: number; ask?: DateAsk };
  DatePlan: { mode: 'second'; dateId: number } | { mode: 'invite'; userId: number };
  CommunicationThread: { threadId?: number; mode?: 'new' };
  Safety: undefined;
  Feedback: { category: 'feature_request' | 'bug_report' } | undefined;
  Insights: undefined;
  InviteFriends: undefined;
  Terms: undefined;
  Settings: undefined;
  DiscoveryPreferences: undefined;
  PrivacySafety: undefined;
  AccountSecurity: undefined;
  AccountEmail: undefined;
  ForgotPassword: ForgotPasswordParams | undefined;
  Verification: undefined;
  ProfilePreview: undefined;
  EditProfile: { section?: 'song' | 'photos' | 'prompts' } | undefined;
  FullProfile: FullProfileParams;
  MatchProfile: MatchProfileParams;
  ChangePassword: undefined;
  DeleteAccount: undefined;
  SOSReport: { reportedUserId?: number; reportedUserName?: string; hasSong?: boolean } | undefined;
};

declare global {
  namespace ReactNavigation {
    /** Types `useNavigation` in every folder, without an import from here. */
    interface RootParamList extends MainRoutes, SignedOutRoutes {}
  }
}
