import { useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from './Text';
import { tabLabelsFit } from './tabLabelsFit';

// A tab bar that is drawn again starts from what the last one found, not from labels that may flicker away.
let lastFit = true;

/** Whether the labels fit under their icons. The caller draws `measurer` once, anywhere on the screen. */
export function useTabLabelsFit(labels: readonly string[], labelStyle: StyleProp<TextStyle>) {
  const [widths, setWidths] = useState<Record<string, number>>({});
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const measured = tabLabelsFit(
    labels.map((label) => widths[label]),
    window.width - insets.left - insets.right,
  );

  useEffect(() => {
    if (measured !== null) lastFit = measured;
  }, [measured]);

  const measurer = (
    <View aria-hidden style={styles.layer}>
      {labels.map((label) => (
        <Text
          key={label}
          allowFontScaling={false}
          numberOfLines={1}
          onLayout={({ nativeEvent }) => {
            const { width } = nativeEvent.layout;
            setWidths((known) => (known[label] === width ? known : { ...known, [label]: width }));
          }}
          style={[labelStyle, styles.label]}
        >
          {label}
        </Text>
      ))}
    </View>
  );
  return { fit: measured ?? lastFit, measurer };
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: 1000,
    alignItems: 'flex-start',
    opacity: 0,
    pointerEvents: 'none',
  },
  label: { marginTop: 0 },
});
