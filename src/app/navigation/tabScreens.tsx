import type { UserProfile } from '../../services/profileRecords';
import { effectiveAgeRange } from '../account/gates';
import { discoveryCriteriaKey, type FeedFilters, feedFilters } from '../duties/matchPreferences';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { onSaveProfile } from '../ownProfile/profileSaves';
import { type AgeRange, shellAccountKey } from '../shellState';
import { connect, type RouteScreen } from './connect';
import type { TabName } from './routes';
import { UnbuiltScreen } from './UnbuiltScreen';

interface DailyScreenProps {
  accountKey: string;
  userProfile: UserProfile | null;
  heightDisplayUnit: 'm' | 'ft';
  ageRange: AgeRange;
}

interface DiscoveryScreenProps {
  userProfile: UserProfile | null;
  userQuizAnswers: Readonly<Record<string, string>>;
  onSaveProfile: typeof onSaveProfile;
  maxDistance: number;
  heightDisplayUnit: 'm' | 'ft';
  feedFilters: FeedFilters;
  discoveryCriteriaKey: string;
}

interface MeetsScreenProps {
  accountKey: string;
}

interface ProfileScreenProps {
  userProfile: UserProfile | null;
  onSaveProfile: typeof onSaveProfile;
  onRefreshProfile: typeof onRefreshProfile;
  communicationsUnreadCount: number;
}

const NO_ANSWERS = {};

/** The screen of each tab, with what the shell gives it. */
export const TAB_SCREENS: Readonly<Record<TabName, RouteScreen>> = {
  Daily: connect<DailyScreenProps>(
    () => UnbuiltScreen,
    (state) => ({
      accountKey: shellAccountKey(state),
      userProfile: state.userProfile,
      heightDisplayUnit: state.heightDisplayUnit,
      ageRange: effectiveAgeRange(state),
    }),
  ),
  Explore: connect<DiscoveryScreenProps>(
    () => UnbuiltScreen,
    (state) => ({
      userProfile: state.userProfile,
      userQuizAnswers: state.userProfile?.compatAnswers ?? NO_ANSWERS,
      onSaveProfile,
      maxDistance: state.maxDistance,
      heightDisplayUnit: state.heightDisplayUnit,
      feedFilters: feedFilters(state),
      discoveryCriteriaKey: discoveryCriteriaKey(state),
    }),
  ),
  Meets: connect<MeetsScreenProps>(
    () => UnbuiltScreen,
    (state) => ({
      accountKey: shellAccountKey(state),
    }),
  ),
  Likes: { getComponent: () => UnbuiltScreen },
  Matches: { getComponent: () => UnbuiltScreen },
  Profile: connect<ProfileScreenProps>(
    () => UnbuiltScreen,
    ({ userProfile, tabBadges }) => ({
      userProfile,
      onSaveProfile,
      onRefreshProfile,
      communicationsUnreadCount: tabBadges.communications,
    }),
  ),
};
