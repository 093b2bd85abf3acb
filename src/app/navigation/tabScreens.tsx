import { DailyScreen, type DailyScreenProps } from '../../daily/DailyScreen';
import { DiscoveryScreen, type DiscoveryScreenProps } from '../../discovery/DiscoveryScreen';
import { LikesScreen } from '../../likes/LikesScreen';
import { MatchesScreen } from '../../matches/MatchesScreen';
import { MeetsScreen, type MeetsScreenProps } from '../../meets/lists/MeetsScreen';
import { ProfileScreen, type ProfileScreenProps } from '../../profile/ProfileScreen';
import { effectiveAgeRange } from '../account/gates';
import { refreshLocation, requestLocationAccess } from '../duties/locationRefresh';
import { discoveryCriteriaKey, feedFilters } from '../duties/storedPreferences';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { onSaveProfile } from '../ownProfile/profileSaves';
import { shellAccountKey } from '../shellState';
import { connect, type RouteScreen } from './connect';
import type { TabName } from './routes';

const enableLocation = (): Promise<void> => requestLocationAccess({ decline: 'Cancel' });

/** The screen of each tab, with what the shell gives it. */
export const TAB_SCREENS: Readonly<Record<TabName, RouteScreen>> = {
  Daily: connect<DailyScreenProps>(
    () => DailyScreen,
    (state) => ({
      accountKey: shellAccountKey(state),
      userProfile: state.userProfile,
      heightDisplayUnit: state.heightDisplayUnit,
      ageRange: effectiveAgeRange(state),
    }),
  ),
  Explore: connect<DiscoveryScreenProps>(
    () => DiscoveryScreen,
    (state) => ({
      userProfile: state.userProfile,
      onSaveProfile,
      maxDistance: state.maxDistance,
      heightDisplayUnit: state.heightDisplayUnit,
      feedFilters: feedFilters(state),
      discoveryCriteriaKey: discoveryCriteriaKey(state),
    }),
  ),
  Meets: connect<MeetsScreenProps>(
    () => MeetsScreen,
    (state) => ({
      accountKey: shellAccountKey(state),
    }),
  ),
  Likes: { getComponent: () => LikesScreen },
  Matches: { getComponent: () => MatchesScreen },
  Profile: connect<ProfileScreenProps>(
    () => ProfileScreen,
    ({ userProfile, tabBadges }) => ({
      userProfile,
      onRefreshProfile,
      onRefreshLocation: refreshLocation,
      onEnableLocation: enableLocation,
      communicationsUnreadCount: tabBadges.communications,
    }),
  ),
};
