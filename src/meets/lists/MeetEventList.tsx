import { useNavigation } from '@react-navigation/native';
import { FlatList, type FlatListProps, StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { SavedNotice } from '../../ui/SavedNotice';
import { GUTTER } from '../../ui/tokens';
import { useSteady } from '../../ui/useSteady';
import type { HostedMeetup } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import { CityFilter } from './CityFilter';
import { HostedMeetups } from './HostedMeetups';
import { MeetEventCard } from './MeetEventCard';
import { MeetsSkeleton, MeetsUnavailable, NoMeets } from './MeetsStates';
import { meetAvailability, meetCities } from './meetCardTexts';
import {
  cancelHostedMeetup,
  hostedMeetups,
  type MeetListName,
  type MeetLists,
  refreshMeetLists,
  stayOnMeetsTab,
} from './meetLists';

interface MeetEventListProps
  extends Pick<FlatListProps<MeetEvent>, 'onScroll' | 'scrollEventThrottle' | 'refreshControl'> {
  lists: MeetLists;
  name: MeetListName;
  paddingBottom: number;
  onSeeUpcoming: () => void;
}

/** The events of one tab, by city, below what the member hosts. */
export function MeetEventList({ lists, name, paddingBottom, onSeeUpcoming, ...scroll }: MeetEventListProps) {
  const navigation = useNavigation();
  const state = useStore(lists.state);
  const { city, isRefreshing, now } = state;
  const { events, hasLoaded, problem } = state[name];
  const hosted = name === 'mine' ? hostedMeetups(state) : [];
  const shown = city === null ? events : events.filter((event) => event.city === city);

  const onRefresh = () => void refreshMeetLists(lists);
  const stay = () => stayOnMeetsTab(lists);
  const openEvent = useSteady(({ id }: { id: number }) => {
    stay();
    navigation.navigate('MeetEvent', { eventId: id });
  });
  const askToCancel = ({ id }: HostedMeetup) =>
    showAlert({
      title: 'Cancel your meetup?',
      message: "Our team won't look at it.",
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Cancel meetup', style: 'destructive', onPress: () => void cancelHostedMeetup(lists, id) },
      ],
    });

  return (
    <>
      {problem !== null && events.length > 0 && (
        <SavedNotice
          text="Showing saved events. Tap to retry."
          retryLabel="Retry events refresh"
          isRefreshing={isRefreshing}
          onRetry={onRefresh}
        />
      )}
      <FlatList
        {...scroll}
        onScrollBeginDrag={stay}
        data={shown}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => (
          <MeetEventCard event={item} availability={meetAvailability(item, now)} onOpen={openEvent} />
        )}
        initialNumToRender={3}
        maxToRenderPerBatch={2}
        windowSize={7}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.content, { paddingBottom }]}
        ListHeaderComponent={
          <>
            {hosted.length > 0 && <HostedMeetups meetups={hosted} onOpen={openEvent} onCancel={askToCancel} />}
            {(events.length > 0 || city !== null) && (
              <CityFilter
                cities={meetCities(events)}
                city={city}
                onChange={(next) => {
                  stay();
                  lists.state.setState({ city: next });
                }}
              />
            )}
          </>
        }
        ListEmptyComponent={
          !hasLoaded ? (
            <MeetsSkeleton tab={name} />
          ) : problem !== null && events.length === 0 ? (
            <MeetsUnavailable problem={problem} isRefreshing={isRefreshing} onRefresh={onRefresh} />
          ) : (
            <NoMeets tab={name} city={city} onSeeUpcoming={onSeeUpcoming} />
          )
        }
      />
    </>
  );
}

const styles = StyleSheet.create({ content: { flexGrow: 1, paddingHorizontal: GUTTER } });
