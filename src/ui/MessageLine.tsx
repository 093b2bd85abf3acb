import { NavigationContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { onHeadBack, useForm } from './form';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface MessageLineProps {
  /** Nothing is shown without one. */
  text?: string;
  tone?: 'danger' | 'success';
  /** The member has changed a field, or left the screen: what the message was about is past. */
  onOutdated: () => void;
}

/** What came of the last press of a button; it is scrolled into view, and read out. */
export function MessageLine({ text = '', tone = 'danger', onOutdated }: MessageLineProps) {
  const { colors } = useAppTheme();
  const form = useForm();
  const navigation = use(NavigationContext);
  const line = useRef<View>(null);
  const forget = useEffectEvent(() => onOutdated());

  useEffect(() => {
    if (!text) return;
    const reveal = () => {
      if (line.current) form?.reveal(line.current);
    };
    reveal();
    const stops = [onHeadBack(reveal), form?.onEdit(() => forget()), navigation?.addListener('blur', () => forget())];
    return () => {
      for (const stop of stops) stop?.();
    };
  }, [text, form, navigation]);

  if (!text) return null;
  return (
    <View ref={line} collapsable={false}>
      <Text role="alert" aria-live="assertive" style={[styles.message, { color: colors[tone] }]}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ message: { ...type.label, paddingHorizontal: space.sm, textAlign: 'center' } });
