import { useIsFocused } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { EmptyState } from '../ui/EmptyState';
import { Skeleton } from '../ui/Skeleton';
import { GUTTER, radius, space } from '../ui/tokens';
import { useBackOnline } from '../ui/useBackOnline';
import { useOneAtATime } from '../ui/useOneAtATime';

interface Needed<Value> {
  value: Value | null;
  /** Why it isn't there. */
  problem: string | null;
  isLoading: boolean;
  load: () => void;
}

/**
 * What a screen can't begin without: asked for when the screen comes into view, and when the network is back, until it
 * is there.
 */
export function useNeeded<Value>(ask: () => Promise<Value>, given: Value | null = null): Needed<Value> {
  const isFocused = useIsFocused();
  const [value, setValue] = useState(given);
  const [problem, setProblem] = useState<string | null>(null);
  const { running, run } = useOneAtATime<'load'>();
  const load = () =>
    run('load', () =>
      settle(ask(), {
        done(answered) {
          setValue(() => answered);
          setProblem(null);
        },
        failed: (error) => setProblem(getErrorMessage(error) || "This didn't load. Try again."),
      }),
    );
  const loadMissing = useEffectEvent(() => {
    if (value === null) load();
  });
  useEffect(() => {
    if (isFocused) loadMissing();
  }, [isFocused]);
  useBackOnline(() => {
    if (value === null) load();
  });
  return { value, problem, isLoading: running !== null, load };
}

/** Stands in the place of a screen's content until it is there. */
export function NotYetThere({ problem, isLoading, load }: Omit<Needed<unknown>, 'value'>) {
  if (problem) {
    return (
      <EmptyState
        icon="calendar-outline"
        title="Not now"
        text={problem}
        action={{ label: 'Try again', loading: isLoading, onPress: load }}
      />
    );
  }
  return (
    <View role="progressbar" aria-label="Loading" style={styles.skeleton}>
      <Skeleton width="60%" height={32} />
      <Skeleton width="85%" />
      <Skeleton height={180} radius={radius.card} />
    </View>
  );
}

const styles = StyleSheet.create({
  skeleton: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
});
