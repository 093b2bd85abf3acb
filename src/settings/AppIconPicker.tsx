import { useState } from 'react';
import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { showAlert } from '../device/alert';
import { openAppSettings } from '../device/links';
import { Card } from '../ui/Card';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Section } from '../ui/Section';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { type AppIcon, appIconChangeConfirmation, readAppIcons, setActiveAppIconKey } from './appIcons';

const PICTURES: Readonly<Record<string, ImageSourcePropType>> = {
  livoza: require('../../assets/icon.png'),
  calculator: require('../../assets/launcher/calculator.png'),
  notes: require('../../assets/launcher/notes.png'),
  calendar: require('../../assets/launcher/calendar.png'),
  weather: require('../../assets/launcher/weather.png'),
  clock: require('../../assets/launcher/clock.png'),
  files: require('../../assets/launcher/files.png'),
};

/** Lets the app pass for another one, for members whose phone others look at. */
export function AppIconPicker() {
  const { colors } = useAppTheme();
  const [{ choices, active: first }] = useState(readAppIcons);
  const [active, setActive] = useState(first);
  const { running, run } = useOneAtATime<string>();
  if (choices.length === 0) return null;

  const change = (key: string) =>
    setActiveAppIconKey(key).then(
      () => setActive(key),
      () => showAlert({ title: 'App icon not changed', message: "We couldn't change the app icon. Please try again." }),
    );
  const choose = (icon: AppIcon) => {
    if (icon.key === active) return;
    showAlert({
      ...appIconChangeConfirmation(icon),
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Change icon', onPress: () => run(icon.key, () => change(icon.key)) },
      ],
    });
  };
  return (
    <Section title="App icon">
      <Card>
        <Text style={[type.label, { color: colors.textMuted }]}>
          Choose how Livoza looks on your phone. The name under the icon changes too.
        </Text>
        <View role="radiogroup" aria-label="App icon" style={styles.tiles}>
          {choices.map((icon) => (
            <Tile
              key={icon.key}
              icon={icon}
              isActive={icon.key === active}
              disabled={running !== null}
              onPress={choose}
            />
          ))}
        </View>
        <Text style={[type.label, { color: colors.textMuted }]}>
          Notifications, your phone's Settings and Google Play still show the name Livoza. To keep notifications
          private, turn them off.
        </Text>
        <PressableScale
          role="button"
          onPress={() => void openAppSettings().catch(() => {})}
          style={styles.notifications}
        >
          <Text style={[type.bodyStrong, { color: colors.accent }]}>Open notification settings</Text>
          <Icon name="chevron-forward" size={16} color={colors.accent} />
        </PressableScale>
      </Card>
    </Section>
  );
}

interface TileProps {
  icon: AppIcon;
  isActive: boolean;
  disabled: boolean;
  onPress: (icon: AppIcon) => void;
}

function Tile({ icon, isActive, disabled, onPress }: TileProps) {
  const { colors } = useAppTheme();
  return (
    <PressableScale
      role="radio"
      aria-label={`${icon.label} icon`}
      aria-checked={isActive}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        haptic.select();
        onPress(icon);
      }}
      style={styles.tile}
    >
      <View style={[styles.ring, isActive && { borderColor: colors.accent }]}>
        <Image source={PICTURES[icon.key]} style={styles.picture} />
        {isActive && (
          <View style={[styles.badge, { backgroundColor: colors.surface }]}>
            <Icon name="checkmark-circle" size={20} color={colors.accent} />
          </View>
        )}
      </View>
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[isActive ? type.labelStrong : type.label, styles.label, { color: colors.text }]}
      >
        {icon.label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', rowGap: space.md },
  tile: { width: '25%', alignItems: 'center', gap: space.xs },
  ring: { padding: 3, borderWidth: 2, borderColor: 'transparent', borderRadius: 19 },
  picture: { width: 50, height: 50, borderRadius: 14 },
  badge: { position: 'absolute', right: -6, bottom: -6, borderRadius: 10 },
  label: { fontSize: 12 },
  notifications: { flexDirection: 'row', alignItems: 'center', gap: space.xs, minHeight: control.heightCompact },
});
