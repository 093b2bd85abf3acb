import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import { ForgotPasswordScreen } from '../../auth/ForgotPasswordScreen';
import type { VerificationInputs } from '../../auth/selfieVerification';
import { TermsScreen } from '../../auth/TermsScreen';
import { VerificationScreen } from '../../auth/VerificationScreen';
import { ChatScreen } from '../../chat/ChatScreen';
import { DateAskScreen } from '../../dates/asks/DateAskScreen';
import { DateSlotScreen } from '../../dates/page/DateSlotScreen';
import { DateFindScreen } from '../../dates/planning/DateFindScreen';
import { DatePlanScreen } from '../../dates/planning/DatePlanScreen';
import type { AgeRange } from '../../discovery/discoveryAgeRange';
import { FullProfileScreen } from '../../discovery/FullProfileScreen';
import { CommunicationThreadScreen } from '../../inbox/CommunicationThreadScreen';
import { InboxScreen } from '../../inbox/InboxScreen';
import { GoldReachOutScreen } from '../../likes/GoldReachOutScreen';
import { MatchProfileScreen } from '../../matches/MatchProfileScreen';
import { MeetCheckoutScreen } from '../../meets/checkout/MeetCheckoutScreen';
import { MeetEventScreen } from '../../meets/event/MeetEventScreen';
import { MeetChatScreen } from '../../meets/groupChat/MeetChatScreen';
import { SuggestMeetupScreen } from '../../meets/hosting/SuggestMeetupScreen';
import { MeetTicketScreen } from '../../meets/ticket/MeetTicketScreen';
import { EditProfileScreen, type EditProfileScreenProps } from '../../profile/edit/EditProfileScreen';
import { ProfilePreviewScreen, type ProfilePreviewScreenProps } from '../../profile/ProfilePreviewScreen';
import type { AdvancedFilters } from '../../services/api/feedApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { AccountEmailScreen, type AccountEmailScreenProps } from '../../settings/AccountEmailScreen';
import { AccountSecurityScreen, type AccountSecurityScreenProps } from '../../settings/AccountSecurityScreen';
import { ChangePasswordScreen } from '../../settings/ChangePasswordScreen';
import { DeleteAccountScreen, type DeleteAccountScreenProps } from '../../settings/DeleteAccountScreen';
import {
  DiscoveryPreferencesScreen,
  type DiscoveryPreferencesScreenProps,
} from '../../settings/DiscoveryPreferencesScreen';
import { FeedbackScreen } from '../../settings/FeedbackScreen';
import { InsightsScreen, type InsightsScreenProps } from '../../settings/InsightsScreen';
import { InviteFriendsScreen } from '../../settings/InviteFriendsScreen';
import { PrivacySafetyScreen, type PrivacySafetyScreenProps } from '../../settings/PrivacySafetyScreen';
import { SafetyScreen } from '../../settings/SafetyScreen';
import { SettingsScreen, type SettingsScreenProps } from '../../settings/SettingsScreen';
import { SOSReportScreen } from '../../settings/SOSReportScreen';
import { onBiometricLockChange } from '../account/appLock';
import { completeEmailVerification, onEmailChanged } from '../account/emailGateHandlers';
import { userAge } from '../account/gates';
import { logOut } from '../account/logOut';
import { signOut } from '../account/signOut';
import { refreshTabBadges } from '../duties/tabBadges';
import { ownPhotos } from '../ownProfile/ownPhotos';
import {
  onDatingPrefsChange,
  onKeepChanges,
  onSaveGender,
  onSaveProfile,
  onSaveVisibility,
} from '../ownProfile/profileSaves';
import { accountEmail, type ShellState, setShell, shellAccountKey } from '../shellState';
import { connect, type RouteScreen } from './connect';
import { MainTabs } from './MainTabs';
import type { MainRoutes } from './routes';

interface AccountProps {
  accountKey: string;
}

interface CommunicationThreadProps extends AccountProps {
  isLocked: boolean;
  onThreadRead: () => void;
}

interface HeightUnitProps {
  heightDisplayUnit: 'm' | 'ft';
}

type MainScreen = RouteScreen & { options: NativeStackNavigationOptions };

const BARE: NativeStackNavigationOptions = { headerShown: false };
const RISING: NativeStackNavigationOptions = {
  headerShown: false,
  presentation: 'modal',
  animation: 'slide_from_bottom',
};
const titled = (title: string): NativeStackNavigationOptions => ({ title });

const NO_PREFERENCES: readonly string[] = [];

const account = (state: ShellState): AccountProps => ({ accountKey: shellAccountKey(state) });
const heightUnit = ({ heightDisplayUnit }: ShellState): HeightUnitProps => ({ heightDisplayUnit });

const logOutOfDeletedAccount = (): void => void signOut({ skipServerLogout: true });

function onThreadRead(): void {
  emitMatchmakingEvent({ type: 'communications_changed' });
  void refreshTabBadges({ force: true });
}

/** What speaks of the badge hears of it before the member comes back there. */
async function onStatusChanged(): Promise<void> {
  await getProfileStatusBundle(true);
}

/** Every screen of the signed-in app, with what the shell gives it. */
export const MAIN_SCREENS: Readonly<Record<keyof MainRoutes, MainScreen>> = {
  Home: { getComponent: () => MainTabs, options: BARE },
  Chat: {
    ...connect<{ isLocked: boolean }>(
      () => ChatScreen,
      ({ appLocked }) => ({ isLocked: appLocked }),
    ),
    options: { ...BARE, fullScreenGestureEnabled: false },
  },
  GoldReachOut: { getComponent: () => GoldReachOutScreen, options: BARE },
  Inbox: { ...connect<AccountProps>(() => InboxScreen, account), options: BARE },
  MeetEvent: { ...connect<AccountProps>(() => MeetEventScreen, account), options: BARE },
  MeetCheckout: { ...connect<AccountProps>(() => MeetCheckoutScreen, account), options: RISING },
  MeetTicket: { ...connect<AccountProps>(() => MeetTicketScreen, account), options: BARE },
  MeetChat: { ...connect<AccountProps>(() => MeetChatScreen, account), options: BARE },
  SuggestMeetup: { ...connect<AccountProps>(() => SuggestMeetupScreen, account), options: BARE },
  DateFind: { ...connect<AccountProps>(() => DateFindScreen, account), options: BARE },
  DateSlot: { ...connect<AccountProps>(() => DateSlotScreen, account), options: BARE },
  DateAsk: { ...connect<AccountProps>(() => DateAskScreen, account), options: BARE },
  DatePlan: { ...connect<AccountProps>(() => DatePlanScreen, account), options: BARE },
  CommunicationThread: {
    ...connect<CommunicationThreadProps>(
      () => CommunicationThreadScreen,
      (state) => ({ ...account(state), isLocked: state.appLocked, onThreadRead }),
    ),
    options: BARE,
  },
  Safety: { getComponent: () => SafetyScreen, options: titled('Safety Center') },
  Feedback: { getComponent: () => FeedbackScreen, options: BARE },
  Insights: {
    ...connect<InsightsScreenProps>(
      () => InsightsScreen,
      ({ userProfile }) => ({ userProfile }),
    ),
    options: titled('Dating Insights'),
  },
  InviteFriends: { getComponent: () => InviteFriendsScreen, options: titled('Invite Friends') },
  Terms: { getComponent: () => TermsScreen, options: BARE },
  Settings: {
    ...connect<SettingsScreenProps>(
      () => SettingsScreen,
      () => ({ onLogout: logOut }),
    ),
    options: titled('Settings'),
  },
  DiscoveryPreferences: {
    ...connect<DiscoveryPreferencesScreenProps>(
      () => DiscoveryPreferencesScreen,
      (state) => ({
        maxDistance: state.maxDistance,
        onDistanceChange: setMaxDistance,
        heightDisplayUnit: state.heightDisplayUnit,
        onHeightDisplayUnitChange: setHeightDisplayUnit,
        ageRange: state.ageRange,
        onAgeRangeChange: setAgeRange,
        advancedFilters: state.advancedFilters,
        onAdvancedFiltersChange: setAdvancedFilters,
        datingPrefs: state.userProfile?.datingPrefs ?? NO_PREFERENCES,
        datingPrefsSaving: state.datingPrefsSaving,
        onDatingPrefsChange,
        userAge: userAge(state),
      }),
    ),
    options: titled('Match Preferences'),
  },
  PrivacySafety: {
    ...connect<PrivacySafetyScreenProps>(
      () => PrivacySafetyScreen,
      ({ biometricLockEnabled, biometricLockSaving }) => ({
        biometricLockEnabled,
        biometricLockSaving,
        onBiometricLockChange,
      }),
    ),
    options: titled('Privacy & Security'),
  },
  AccountSecurity: {
    ...connect<AccountSecurityScreenProps>(
      () => AccountSecurityScreen,
      (state) => ({
        onLogout: logOut,
        accountEmail: accountEmail(state),
      }),
    ),
    options: titled('Account & Security'),
  },
  AccountEmail: {
    ...connect<AccountEmailScreenProps>(
      () => AccountEmailScreen,
      (state) => ({
        accountEmail: accountEmail(state),
        onEmailChanged: changeKnownEmail,
        onEmailVerified: completeEmailVerification,
      }),
    ),
    options: BARE,
  },
  ForgotPassword: { getComponent: () => ForgotPasswordScreen, options: BARE },
  Verification: {
    ...connect<VerificationInputs>(
      () => VerificationScreen,
      () => ({ onStatusChanged }),
    ),
    options: BARE,
  },
  ProfilePreview: {
    ...connect<ProfilePreviewScreenProps>(
      () => ProfilePreviewScreen,
      ({ userProfile, heightDisplayUnit }) => ({ userProfile, heightDisplayUnit }),
    ),
    options: BARE,
  },
  EditProfile: {
    ...connect<EditProfileScreenProps>(
      () => EditProfileScreen,
      ({ userProfile }) => ({
        userProfile,
        ownPhotos,
        onSaveProfile,
        onSaveVisibility,
        onKeepChanges,
        onSaveGender,
      }),
    ),
    options: { ...BARE, headerBackButtonMenuEnabled: false },
  },
  FullProfile: { ...connect<HeightUnitProps>(() => FullProfileScreen, heightUnit), options: RISING },
  MatchProfile: { ...connect<HeightUnitProps>(() => MatchProfileScreen, heightUnit), options: RISING },
  ChangePassword: { getComponent: () => ChangePasswordScreen, options: BARE },
  DeleteAccount: {
    ...connect<DeleteAccountScreenProps>(
      () => DeleteAccountScreen,
      () => ({ onLogout: logOutOfDeletedAccount }),
    ),
    options: BARE,
  },
  SOSReport: { getComponent: () => SOSReportScreen, options: titled('') },
};

function setMaxDistance(maxDistance: number): void {
  setShell({ maxDistance });
}

function setHeightDisplayUnit(heightDisplayUnit: 'm' | 'ft'): void {
  setShell({ heightDisplayUnit });
}

function setAgeRange(ageRange: AgeRange | null): void {
  setShell({ ageRange });
}

function setAdvancedFilters(advancedFilters: AdvancedFilters): void {
  setShell({ advancedFilters });
}

function changeKnownEmail(email: string): Promise<void> {
  return onEmailChanged(email, { keepAccountVerified: true });
}
