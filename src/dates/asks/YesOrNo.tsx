import { View } from 'react-native';
import type { DateAsk } from '../../services/api/dateRecords';
import { Button } from '../../ui/Button';
import type { AskAnswer } from './useAskAnswer';

interface YesOrNoProps {
  ask: DateAsk;
  running: AskAnswer | null;
  onAnswer: (answer: 'yes' | 'no') => void;
}

/** The answers to a question of the service that names nobody. */
export function YesOrNo({ ask, running, onAnswer }: YesOrNoProps) {
  const isBusy = running !== null;
  const isSayingYes = running === 'yes';
  return (
    <View>
      <Button
        label={ask.yes_label}
        loading={isSayingYes}
        loadingLabel="One moment..."
        disabled={isBusy && !isSayingYes}
        onPress={() => onAnswer('yes')}
      />
      <Button variant="ghost" label={ask.no_label} disabled={isBusy} onPress={() => onAnswer('no')} />
    </View>
  );
}
