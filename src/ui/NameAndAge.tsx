import { type StyleProp, StyleSheet, type TextProps, type TextStyle, View } from 'react-native';
import { Text } from './Text';

interface NameAndAgeProps extends Pick<TextProps, 'adjustsFontSizeToFit' | 'minimumFontScale'> {
  name: string;
  age: number | null | undefined;
  style: StyleProp<TextStyle>;
}

/** One line: a long name gives way, with its comma, and not the age. */
export function NameAndAge({ name, age, style, ...fitting }: NameAndAgeProps) {
  const isKnown = Boolean(age && age > 0);
  return (
    <View style={styles.line}>
      <Text {...fitting} numberOfLines={1} style={[style, styles.name]}>
        {isKnown ? `${name},` : name}
      </Text>
      {isKnown && <Text style={style}>{`\u00a0${age}`}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline' },
  name: { flexShrink: 1 },
});
