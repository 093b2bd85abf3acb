import { StyleSheet, View } from 'react-native';
import { Card } from '../../../ui/Card';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space, type } from '../../../ui/tokens';
import { formatHeightFromCm, HEIGHT_MAX_CM, HEIGHT_MIN_CM, parseHeightCmInput } from '../../heightRules';
import { StepTitle } from '../StepTitle';
import { answer } from '../wizard';
import { pressContinue } from '../wizardMoves';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

const DIGITS = 3;

export function HeightStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  const text = useAnswer(wizard, 'height');
  const height = parseHeightCmInput(text);
  const isRefused = height === null && text.length >= DIGITS;
  return (
    <View style={styles.step}>
      <StepTitle title="How tall are you?" subtitle="Enter your height in centimetres." />
      <TextField
        label="Height in centimetres"
        placeholder="170"
        keyboardType="number-pad"
        returnKeyType="done"
        value={text}
        onChangeText={(typed) => answer(wizard, { height: typed.replace(/\D/g, '').slice(0, DIGITS), heightUnit: 'm' })}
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
          {text
            ? `Enter a height between ${HEIGHT_MIN_CM} and ${HEIGHT_MAX_CM} cm.`
            : `Allowed range: ${HEIGHT_MIN_CM}-${HEIGHT_MAX_CM} cm`}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  card: { flexDirection: 'row', flexWrap: 'wrap', gap: space.xs, columnGap: space.lg },
});
