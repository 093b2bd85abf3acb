import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { shareText } from '../../device/share';
import { toFiniteNumber } from '../../services/finiteNumber';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { IconButton } from '../../ui/IconButton';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space } from '../../ui/tokens';
import { useRoomBelow } from '../../ui/useRoomBelow';
import { MeetEventDetails, MeetSafety } from './MeetEventDetails';
import { MeetEventProblem } from './MeetEventProblem';
import { isWayIn, MeetEventSteps } from './MeetEventSteps';
import {
  enterMeetEventPage,
  loadMeetEventPage,
  type MeetEventPage,
  openMeetEventPage,
  refreshMeetEventPage,
  visitMeetEventPage,
} from './meetEventPage';
import { meetShareText, viewMeetEvent } from './meetEventView';

interface MeetEventScreenProps {
  accountKey: string;
}

/** One event or meetup, and all that the member can do about it. */
export function MeetEventScreen({ accountKey }: MeetEventScreenProps) {
  const { params } = useRoute<RouteProp<{ MeetEvent: { eventId?: number | string } | undefined }>>();
  const eventId = toFiniteNumber(params?.eventId);
  if (eventId === undefined) {
    return (
      <Frame>
        <EmptyState icon="ticket-outline" title="Event unavailable" text="This event link is not valid." />
      </Frame>
    );
  }
  return <EventPage key={`${accountKey}:${eventId}`} accountKey={accountKey} eventId={eventId} />;
}

function EventPage({ accountKey, eventId }: MeetEventScreenProps & { eventId: number }) {
  const { colors } = useAppTheme();
  const paddingBottom = useRoomBelow();
  const [page] = useState(() => openMeetEventPage(accountKey, eventId));
  const event = useStore(page.state, (state) => state.event);
  const [isPulled, setIsPulled] = useState(false);
  useEffect(() => enterMeetEventPage(page), [page]);
  useFocusEffect(useCallback(() => visitMeetEventPage(page), [page]));

  if (!event) {
    return (
      <Frame>
        <NoEvent page={page} />
      </Frame>
    );
  }
  const view = viewMeetEvent(event);
  const waysIn = view.steps.filter(isWayIn);
  const pull = () => {
    setIsPulled(true);
    void refreshMeetEventPage(page).finally(() => setIsPulled(false));
  };
  return (
    <Frame
      right={
        !view.off && (
          <IconButton
            name="share-outline"
            accessibilityLabel="Share event"
            variant="plain"
            iconSize={22}
            onPress={() => shareText(meetShareText(event))}
          />
        )
      }
    >
      <MeetEventProblem page={page} />
      <ScrollView
        showsVerticalScrollIndicator={false}
        refreshControl={<RefreshControl refreshing={isPulled} onRefresh={pull} />}
        contentContainerStyle={[styles.content, waysIn.length === 0 && { paddingBottom }]}
      >
        <MeetEventDetails event={event} view={view} />
        <MeetEventSteps page={page} event={event} steps={view.steps.filter((step) => !isWayIn(step))} />
        <MeetSafety event={event} view={view} />
      </ScrollView>
      {waysIn.length > 0 && (
        <View
          style={[styles.bar, { paddingBottom, backgroundColor: colors.surface }, { borderTopColor: colors.border }]}
        >
          <MeetEventSteps page={page} event={event} steps={waysIn} />
        </View>
      )}
    </Frame>
  );
}

function NoEvent({ page }: { page: MeetEventPage }) {
  const isLoading = useStore(page.state, (state) => state.isLoading);
  const problem = useStore(page.state, (state) => state.problem);
  if (isLoading) {
    return <EmptyState icon="ticket-outline" title="Opening event" text="Getting the latest event details." />;
  }
  return (
    <EmptyState
      icon="ticket-outline"
      title="Event unavailable"
      text={problem ?? 'This event could not be found.'}
      action={{ label: 'Try again', onPress: () => void loadMeetEventPage(page) }}
    />
  );
}

function Frame({ right, children }: { right?: ReactNode; children: ReactNode }) {
  const navigation = useNavigation();
  return (
    <HeadedScreen title="Event details" onBack={() => navigation.goBack()} right={right}>
      {children}
    </HeadedScreen>
  );
}

const styles = StyleSheet.create({
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm, paddingBottom: space.xxl },
  /** The way in lies under the thumb, however long the page is. */
  bar: { paddingTop: space.md, paddingHorizontal: GUTTER, borderTopWidth: StyleSheet.hairlineWidth },
});
