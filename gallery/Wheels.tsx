import { useState } from 'react';
import { View } from 'react-native';
import { DateWheelPicker } from '../src/ui/DateWheelPicker';
import { Text } from '../src/ui/Text';
import { ThemeProvider, useAppTheme } from '../src/ui/ThemeProvider';
import { type } from '../src/ui/tokens';
import { Section, Shelf } from './Section';

/** Onboarding, where the wheels are, is always light. */
export const Wheels = () => (
  <ThemeProvider lockedMode="light">
    <Birthday />
  </ThemeProvider>
);

function Birthday() {
  const { colors } = useAppTheme();
  const [date, setDate] = useState('nothing yet');
  return (
    <View style={{ backgroundColor: colors.background }}>
      <Shelf>
        <Section title="Birthday">
          <DateWheelPicker
            value={{ year: 2000, month: 4, day: 31 }}
            onValueChange={(year, month, day) => setDate(`${year}-${month}-${day}`)}
          />
          <Text style={[type.body, { color: colors.textMuted }]}>Reported: {date}</Text>
        </Section>
      </Shelf>
    </View>
  );
}
