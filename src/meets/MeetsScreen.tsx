/*
 * Shows the events of two tabs in one list with a filter by city, and lets the member suggest a
 * meetup or cancel a hosted one. Tab, city, events and the current time come from a store that is
 * opened once per mounted screen. Changes go back through the functions of meetLists, except for
 * the city, which is set on the store directly. An empty list shows a skeleton until the tab has
 * loaded, then the problem if there is one and no events, and otherwise a word that there is
 * nothing here.
 */
import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { showAlert } from '../device/alert';
import { SavedNotice } from '../ui/SavedNotice';
import { Segmented } from '../ui/Segmented';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { GUTTER, space } from '../ui/tokens';
import { useSteady } from '../ui/useSteady';
import { CityFilter } from './CityFilter';
import { HostedMeetups } from './HostedMeetups';
import { MeetEventCard } from './MeetEventCard';
import { MeetsHeader, MeetsSkeleton, MeetsUnavailable, NoMeets } from './MeetsStates';
import { meetAvailability, meetCities } from './meetCardTexts';
import {
  cancelHostedMeetup,
  hostedMeetups,
  type MeetsTab,
  openMeetLists,
  refreshMeetLists,
  showMeetsTab,
  visitMeetLists,
} from './meetLists';
import type { HostedMeetup, MyMeetupsState } from './meetsApi';

export interface MeetsScreenProps {
  accountKey: string;
}

/**
 * Left free under the last card, on top of the tab bar's own height.
 */
const ROOM_BELOW = 40;

/**
 * The values are also the keys under which the store's state holds each tab's list.
 */
const TABS = [
  { value: 'upcoming', label: 'Upcoming' },
  { value: 'mine', label: 'My events' },
] as const;

/** The Meets tab: events to go to, and those that the member goes to or hosts. */
export function MeetsScreen({ accountKey }: MeetsScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const navigation = useNavigation();
  const { scrollProps, resetTabBar } = useTabBarHideOnScroll();
  // The initializer runs on the first render only, so the same lists serve the screen until it
  // unmounts.
  const [lists] = useState(() => openMeetLists(accountKey));
  const state = useStore(lists.state);
  const { tab, city, meetups, isRefreshing, now } = state;
  const { events, isLoaded, problem } = state[tab];

  useEffect(() => {
    // What visitMeetLists returns becomes the effect's cleanup, which React runs when focus is
    // lost or the screen unmounts. Without focus no visit begins.
    if (isFocused) return visitMeetLists(lists, accountKey);
  }, [lists, isFocused, accountKey]);

  // The list is keyed by tab and so begins again at the top; the tab bar, which follows scrolling,
  // is reset along with it.
  const selectTab = (next: MeetsTab) => {
    resetTabBar();
    showMeetsTab(lists, next);
  };
  const onRefresh = () => refreshMeetLists(lists);
  const openEvent = useSteady(({ id }: { id: number }) => navigation.navigate('MeetEvent', { eventId: id }));
  const hosted = tab === 'mine' ? hostedMeetups(state) : [];
  // The filter below gets its cities from events, not from this shorter list. With two events in
  // Riga and one in Oslo, choosing Oslo shows one card and still leaves Riga to choose.
  const shown = city === null ? events : events.filter((event) => event.city === city);

  // The blocked code counts only for a member who can't suggest. A missing verification offers the
  // way to it; any other code ends with the service's message, or a general sentence if that is
  // null or empty.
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
  // Nothing is cancelled until the second button is pressed; the alert doesn't wait for the
  // outcome.
  const askToCancel = ({ id }: HostedMeetup) =>
    showAlert({
      title: 'Cancel your meetup?',
      message: "Our team won't look at it.",
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Cancel meetup', style: 'destructive', onPress: () => void cancelHostedMeetup(lists, id) },
      ],
    });

  // A problem is told in one place at a time: by the notice above when saved events are there, or
  // by the list's empty part when a loaded tab has none. The city filter stays while a city is
  // chosen even if no events are left, so that the member can get back to all of them.
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <MeetsHeader
        isRefreshing={isRefreshing}
        onRefresh={onRefresh}
        onSuggest={meetups?.enabled ? () => suggest(meetups) : undefined}
      />
      <Segmented<MeetsTab> options={TABS} value={tab} onChange={selectTab} style={styles.tabs} />
      {problem !== null && events.length > 0 && (
        <SavedNotice
          text="Showing saved events. Tap to retry."
          retryLabel="Retry events refresh"
          isRefreshing={isRefreshing}
          onRetry={onRefresh}
        />
      )}
      <FlatList
        {...scrollProps}
        key={tab}
        data={shown}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => (
          <MeetEventCard event={item} availability={meetAvailability(item, now)} onOpen={openEvent} />
        )}
        initialNumToRender={3}
        maxToRenderPerBatch={2}
        windowSize={7}
        showsVerticalScrollIndicator={false}
        refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
        contentContainerStyle={[styles.content, { paddingBottom: tabBarSize(insets.bottom).height + ROOM_BELOW }]}
        ListHeaderComponent={
          <>
            {hosted.length > 0 && <HostedMeetups meetups={hosted} onOpen={openEvent} onCancel={askToCancel} />}
            {(events.length > 0 || city !== null) && (
              <CityFilter
                cities={meetCities(events)}
                city={city}
                onChange={(next) => lists.state.setState({ city: next })}
              />
            )}
          </>
        }
        ListEmptyComponent={
          !isLoaded ? (
            <MeetsSkeleton tab={tab} />
          ) : problem !== null && events.length === 0 ? (
            <MeetsUnavailable problem={problem} isRefreshing={isRefreshing} onRefresh={onRefresh} />
          ) : (
            <NoMeets tab={tab} city={city} onSeeUpcoming={() => selectTab('upcoming')} />
          )
        }
      />
    </View>
  );
}

/**
 * The content grows to the full height when there is little in it, which gives the empty states
 * room.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  tabs: { marginHorizontal: GUTTER, marginBottom: space.md },
  content: { flexGrow: 1, paddingHorizontal: GUTTER },
});
