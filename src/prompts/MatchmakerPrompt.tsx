import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  MATCHMAKER_NO_LABEL,
  MATCHMAKER_PROMPT_BODY,
  MATCHMAKER_PROMPT_TITLE,
  MATCHMAKER_YES_LABEL,
} from '../answers/matchmakerQuestion';
import { MATCHMAKER_SAVE_FAILED, setMatchmakerEnabled } from '../services/api/matchmakerApi';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { MATCHMAKER_PROMPT_NAME, watchForMatchmaker } from './matchmakerTurn';
import { PromptWords } from './PromptWords';
import type { PromptNavigation } from './quietTabTurn';
import { usePromptOnScreen } from './usePromptOnScreen';
import { useRunning } from './useRunning';

interface MatchmakerPromptProps {
  enabled: boolean;
  navigation: PromptNavigation;
}

/** Asks whether the matchmaker may look for the member, and stays until they have chosen. */
export function MatchmakerPrompt({ enabled, navigation }: MatchmakerPromptProps) {
  const { isDark, colors } = useAppTheme();
  const [isUp, show] = usePromptOnScreen(MATCHMAKER_PROMPT_NAME);
  const [isAnswered, setIsAnswered] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const { running, run } = useOneAtATime<'yes' | 'no'>();
  const watch = useRunning(watchForMatchmaker);
  useEffect(() => {
    if (!enabled || isAnswered || !watch) return;
    const end = watch.ask(navigation, () => {
      setHasFailed(false);
      show(true);
    });
    return () => {
      end();
      show(false);
    };
  }, [enabled, isAnswered, navigation, watch, show]);

  const answer = (choice: 'yes' | 'no') =>
    run(choice, async () => {
      setHasFailed(false);
      await setMatchmakerEnabled(choice === 'yes').then(
        () => setIsAnswered(true),
        () => setHasFailed(true),
      );
    });
  return (
    <BottomSheet visible={isUp}>
      <PromptWords icon="heart" title={MATCHMAKER_PROMPT_TITLE} body={MATCHMAKER_PROMPT_BODY} />
      {hasFailed && (
        <Text role="status" style={[styles.failure, { color: colors.danger }]}>
          {MATCHMAKER_SAVE_FAILED}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button
          label={MATCHMAKER_YES_LABEL}
          loading={running === 'yes'}
          disabled={running === 'no'}
          onPress={() => answer('yes')}
        />
        <Button
          variant="secondary"
          label={MATCHMAKER_NO_LABEL}
          loading={running === 'no'}
          disabled={running === 'yes'}
          onPress={() => answer('no')}
          style={isDark && styles.darkFill}
        />
      </View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  failure: { ...type.label, textAlign: 'center' },
  buttons: { gap: space.sm, marginTop: space.md },
  darkFill: { backgroundColor: '#2E2438' },
});
