import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { DateAsk } from '../../services/api/dateRecords';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';
import { useClearHeight } from '../../ui/useRoom';
import { heightForPhotos } from '../DatePerson';
import { DateNote, DateTitle } from '../DateTexts';
import { useViewHeight } from '../useViewHeight';
import { DateAskPeople } from './DateAskPeople';
import type { AskAnswer } from './useAskAnswer';

interface DatePickProps {
  ask: DateAsk;
  running: AskAnswer | null;
  onAnswer: (answer: AskAnswer) => void;
  /** The height of the photos, for their width, where there is room enough. */
  heightShare: number;
  /** What else is between the phone's bars, below the question: the photos give way, so that both answers lie in sight. */
  roomAround: number;
}

/** The service's question whom of several people the member would like to meet. */
export function DatePick({ ask, running, onAnswer, heightShare, roomAround }: DatePickProps) {
  const { colors } = useAppTheme();
  const width = Math.round(useWindowDimensions().width - 2 * GUTTER);
  const head = useViewHeight();
  const room = useClearHeight() - roomAround - (head.height ?? USUAL_HEAD);
  const { people, pick_eyebrow, pick_title, title, pick_label, pick_body, no_label } = ask;
  const isBusy = running !== null;
  return (
    <View style={styles.pick}>
      <View {...head.props} style={styles.head}>
        {pick_eyebrow && <Text style={[type.eyebrow, { color: colors.accent }]}>{pick_eyebrow}</Text>}
        <DateTitle text={pick_title || title} />
      </View>
      <DateAskPeople
        // Another question begins with its first person.
        key={ask.id}
        people={people}
        pickLabel={pick_label || 'Pick'}
        busyEntry={typeof running === 'number' ? running : null}
        disabled={isBusy}
        onPick={({ entry_id }) => onAnswer(entry_id)}
        width={width}
        photoHeight={heightForPhotos(width * heightShare, room)}
      />
      {pick_body && <DateNote isCentred text={pick_body} />}
      <Button variant="ghost" label={no_label} disabled={isBusy} onPress={() => onAnswer('no')} />
    </View>
  );
}

/** With a title of one line. */
const USUAL_HEAD = 54;

const styles = StyleSheet.create({
  pick: { gap: space.md },
  head: { gap: space.xs },
});
