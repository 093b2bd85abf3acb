/*
 * Takes a height in centimetres and shows it back in feet and inches and in metres. The stored
 * answer is the text as typed; the number is parsed from it again at each render and is never
 * written back, so half-typed text lives in the answers too.
 */
import { StyleSheet, View } from 'react-native';
import { HeightInput } from '../../../answers/HeightInput';
import { formatHeightFromCm, HEIGHT_RANGE, HEIGHT_WARNING, parseHeightCmInput } from '../../../answers/heightRules';
import { StepTitle } from '../../../answers/StepTitle';
import { Card } from '../../../ui/Card';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space, type } from '../../../ui/tokens';
import { answer } from '../wizard';
import { pressContinue } from '../wizardMoves';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * Text shorter than this counts as still being typed: if "17" doesn't parse, the warning stays
 * muted, and the danger colour waits for a third character.
 */
const DIGITS = 3;

export function HeightStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  const text = useAnswer(wizard, 'height');
  // Null stands for text that gives no usable height. It swaps the card for the status line, which
  // shows the range while the field is empty and the warning after that.
  const height = parseHeightCmInput(text);
  const isRefused = height === null && text.length >= DIGITS;
  return (
    <View style={styles.step}>
      <StepTitle title="How tall are you?" subtitle="Enter your height in centimetres." />
      <HeightInput
        text={text}
        onChange={(typed) => answer(wizard, { height: typed, heightUnit: 'm' })}
        onSubmit={() => void pressContinue(wizard)}
      />
      {height !== null ? (
        <Card style={styles.card}>
          <Text
            style={[type.labelStrong, { color: colors.text }]}
          >{`Feet and inches: ${formatHeightFromCm(height, 'ft')}`}</Text>
          <Text style={[type.labelStrong, { color: colors.text }]}>{`Metres: ${formatHeightFromCm(height)}`}</Text>
        </Card>
      ) : (
        <Text role="status" style={[type.label, { color: isRefused ? colors.danger : colors.textMuted }]}>
          {text ? HEIGHT_WARNING : HEIGHT_RANGE}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  card: { flexDirection: 'row', flexWrap: 'wrap', rowGap: space.xs, columnGap: space.lg },
});
