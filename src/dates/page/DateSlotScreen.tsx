import { type RouteProp, useIsFocused, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import type { DateSlot } from '../../services/api/dateRecords';
import { toFiniteNumber } from '../../services/finiteNumber';
import { subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { SavedNotice } from '../../ui/SavedNotice';
import { Skeleton } from '../../ui/Skeleton';
import { GUTTER, radius, space } from '../../ui/tokens';
import { BackOnline } from '../../ui/useBackOnline';
import { useKeyboardVisible } from '../../ui/useKeyboardVisible';
import { useIsShort } from '../../ui/useRoom';
import { useGoBack, useHardwareBack } from '../../ui/wayBack';
import { dateKindLabel, isDateLive } from '../dateRules';
import { DateAnswerSteps } from './DateAnswerSteps';
import { DateFrame } from './DateFrame';
import { DateMoment } from './DateMoment';
import { DateMore } from './DateMore';
import { DateFacts, DateStage } from './DateStage';
import { type DatePage, loadDatePage, openDatePage, refreshDatePage, stepBack } from './datePage';

interface DateSlotScreenProps {
  accountKey: string;
}

/** One date, and the one thing that it waits for. */
export function DateSlotScreen({ accountKey }: DateSlotScreenProps) {
  const { params } = useRoute<RouteProp<{ DateSlot: { dateId?: number | string } | undefined }>>();
  const goBack = useGoBack();
  const dateId = toFiniteNumber(params?.dateId) ?? 0;
  if (dateId <= 0) {
    return (
      <HeadedScreen title="Your date" onBack={goBack}>
        <EmptyState icon="calendar-outline" title="Date unavailable" text="This date link isn't valid." />
      </HeadedScreen>
    );
  }
  // A notification about another date opens it in the place of this one.
  return <OpenDate key={`${accountKey}:${dateId}`} accountKey={accountKey} dateId={dateId} />;
}

function OpenDate({ accountKey, dateId }: DateSlotScreenProps & { dateId: number }) {
  const { params } = useRoute();
  const isFocused = useIsFocused();
  const [page] = useState(() => openDatePage(accountKey, dateId));
  const { date, hasLoaded, problem, step } = useStore(page.state);
  const leave = useGoBack();
  const goBack = () => {
    if (!stepBack(page)) leave();
  };
  useHardwareBack(goBack);
  // `useFocusedForegroundRefresh` would miss new `params`: the compiler drops what its callback doesn't use.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a notification that opens the same date has news of it.
  useEffect(() => {
    if (!isFocused) return;
    const load = () => void loadDatePage(page);
    load();
    // The other may have called it off while the phone was in a pocket.
    return subscribeToAppLifecycle({ onForeground: load });
  }, [page, isFocused, params]);

  return (
    <HeadedScreen title={date ? titleOf(date, step) : 'Your date'} onBack={goBack}>
      {date && problem && <SavedDateNotice page={page} />}
      {date ? <DateView page={page} date={date} /> : <NoDate page={page} />}
      {problem && <BackOnline onOnline={() => void loadDatePage(page)} />}
      {date && hasLoaded && <DateMoment accountKey={accountKey} date={date} />}
    </HeadedScreen>
  );
}

function titleOf(date: DateSlot, step: 'person' | 'place' | 'confirm'): string {
  if (date.stage === 'answer' && step !== 'person') return step === 'place' ? 'The place' : 'Confirm';
  return dateKindLabel(date) || 'Your date';
}

function SavedDateNotice({ page }: { page: DatePage }) {
  const { date, step, isRefreshing } = useStore(page.state);
  const isTyping = useKeyboardVisible();
  const isShort = useIsShort();
  // The field that is written in needs the room; so does the person who is asked about and, on a low phone, all that the
  // date asks later. There a line tells it.
  const isTold = date?.stage === 'answer' ? step === 'person' : isShort;
  if (isTyping || isTold) return null;
  return (
    <SavedNotice
      title="Showing your saved date"
      text="It may have changed."
      retryLabel="Retry date refresh"
      isRefreshing={isRefreshing}
      onRetry={() => void refreshDatePage(page)}
    />
  );
}

function DateView({ page, date }: { page: DatePage; date: DateSlot }) {
  const isRefreshing = useStore(page.state, (state) => state.isRefreshing);
  const refreshControl = <RefreshControl refreshing={isRefreshing} onRefresh={() => void refreshDatePage(page)} />;
  if (date.stage === 'answer') return <DateAnswerSteps page={page} date={date} refreshControl={refreshControl} />;
  return (
    <DateFrame
      date={date}
      refreshControl={refreshControl}
      more={isDateLive(date) && <DateMore page={page} date={date} />}
    >
      <DateFacts page={page} date={date} />
      <DateStage page={page} date={date} />
    </DateFrame>
  );
}

function NoDate({ page }: { page: DatePage }) {
  const { problem, isRefreshing } = useStore(page.state);
  if (problem) {
    return (
      <EmptyState
        icon="calendar-outline"
        title="Date unavailable"
        text={problem}
        action={{ label: 'Try again', loading: isRefreshing, onPress: () => void refreshDatePage(page) }}
      />
    );
  }
  return (
    <View role="progressbar" aria-label="Loading" style={[styles.content, styles.loading]}>
      <Skeleton height="52%" radius={radius.card} />
      <Skeleton width="70%" />
      <Skeleton width="50%" />
    </View>
  );
}

const styles = StyleSheet.create({
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
  loading: { flex: 1 },
});
