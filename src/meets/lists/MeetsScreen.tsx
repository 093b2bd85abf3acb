import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { DateSlotsPanel } from '../../dates/panel/DateSlotsPanel';
import { showAlert } from '../../device/alert';
import { SavedNotice } from '../../ui/SavedNotice';
import { Segmented, type SegmentedOption } from '../../ui/Segmented';
import { useAppTheme } from '../../ui/ThemeProvider';
import { tabBarSize, useTabBarHideOnScroll } from '../../ui/tabBarFrame';
import { GUTTER, space } from '../../ui/tokens';
import type { MyMeetupsState } from '../hosting/meetupsApi';
import { MeetEventList } from './MeetEventList';
import { MeetsHeader } from './MeetsStates';
import {
  type MeetsTab,
  noteDatesChange,
  openMeetLists,
  refreshMeetLists,
  showDates,
  showMeetsTab,
  visitMeetLists,
} from './meetLists';

export interface MeetsScreenProps {
  accountKey: string;
}

const ROOM_BELOW = 40;

const EVENT_TABS: readonly SegmentedOption<MeetsTab>[] = [
  { value: 'upcoming', label: 'Upcoming' },
  { value: 'mine', label: 'My events' },
];
const ALL_TABS: readonly SegmentedOption<MeetsTab>[] = [{ value: 'dates', label: 'Dates' }, ...EVENT_TABS];

/** The Meets tab: events to go to, those that the member goes to or hosts, and their dates with one other. */
export function MeetsScreen({ accountKey }: MeetsScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<{ Meets: { openDates?: number } | undefined }>>();
  const { scrollProps, resetTabBar } = useTabBarHideOnScroll();
  const [lists] = useState(() => openMeetLists(accountKey));
  const { tab, meetups, dates, haveDatesFailed, isRefreshing } = useStore(lists.state);
  const openDates = params?.openDates;

  useEffect(() => {
    if (isFocused) return visitMeetLists(lists, accountKey);
  }, [lists, isFocused, accountKey]);
  useEffect(() => {
    if (openDates) showDates(lists);
  }, [lists, openDates]);
  useEffect(() => {
    // They may come to the front by themselves, while the list below them has hidden the bar.
    if (tab === 'dates') resetTabBar();
  }, [tab, resetTabBar]);

  const selectTab = (next: MeetsTab) => {
    resetTabBar();
    showMeetsTab(lists, next);
  };
  const onRefresh = () => void refreshMeetLists(lists);
  const paddingBottom = tabBarSize(insets.bottom).height + ROOM_BELOW;
  const scroll = {
    ...scrollProps,
    refreshControl: <RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />,
  };

  const suggest = ({ can_suggest, limits, blocked_code, blocked_message }: MyMeetupsState) => {
    if (can_suggest) {
      navigation.navigate('SuggestMeetup', { limits });
    } else if (blocked_code === 'verification_required') {
      showAlert({
        title: 'Get verified to host',
        message: blocked_message ?? '',
        buttons: [
          { text: 'Not now', style: 'cancel' },
          { text: 'Get verified', onPress: () => navigation.navigate('Verification') },
        ],
      });
    } else {
      showAlert({ title: 'Suggest a meetup', message: blocked_message || "You can't suggest a meetup right now." });
    }
  };

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <MeetsHeader
        isRefreshing={isRefreshing}
        onRefresh={onRefresh}
        onSuggest={meetups?.enabled ? () => suggest(meetups) : undefined}
      />
      <Segmented<MeetsTab>
        options={dates?.enabled ? ALL_TABS : EVENT_TABS}
        value={tab}
        onChange={selectTab}
        // Whoever presses it wants to stay, and to see all of it.
        onPressAgain={() => selectTab(tab)}
        style={styles.tabs}
      />
      {tab === 'dates' && haveDatesFailed && (
        <SavedNotice
          text="Showing saved dates. Tap to retry."
          retryLabel="Retry dates refresh"
          isRefreshing={isRefreshing}
          onRetry={onRefresh}
        />
      )}
      {tab !== 'dates' ? (
        <MeetEventList
          key={tab}
          {...scroll}
          lists={lists}
          name={tab}
          paddingBottom={paddingBottom}
          onSeeUpcoming={() => selectTab('upcoming')}
        />
      ) : (
        dates && (
          <DateSlotsPanel
            {...scroll}
            state={dates}
            accountKey={accountKey}
            paddingBottom={paddingBottom}
            onChange={(changed) => noteDatesChange(lists, changed)}
          />
        )
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  tabs: { marginHorizontal: GUTTER, marginBottom: space.md },
});
