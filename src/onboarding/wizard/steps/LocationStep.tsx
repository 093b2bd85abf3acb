/*
 * Offers to fill in the member's location, or to go on without one. The place, the running request
 * and the refusal all live in the wizard's store, and this step picks what to draw from them. A
 * press hands over to takeCurrentLocation or skipLocation, and the result comes back through the
 * store, not as a return value.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { StepTitle } from '../../../answers/StepTitle';
import { openAppSettings } from '../../../device/links';
import { getDisplayLocation } from '../../../services/structuredLocation';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { control, radius, space, type } from '../../../ui/tokens';
import { skipLocation, takeCurrentLocation } from '../wizardLocation';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * One of three things is drawn, in this order of precedence: the known place, the way to the
 * phone's settings, or the button that asks for the location. The skip button stands below in all
 * three cases.
 */
export function LocationStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  // A place to show outranks a refusal: once there is one, both the asking button and the refusal
  // text are gone, even if refused is still set.
  const place = getDisplayLocation(useAnswer(wizard, 'location'));
  // Disables the asking button while a request runs, so a second tap can't start another one.
  const isLocating = useStore(wizard.state, (state) => state.isLocating);
  const refused = useStore(wizard.state, (state) => state.locationRefused);
  // After a refusal 'for good' the asking button gives way to one that opens the settings, and the
  // text explains why. Any other refusal leaves the asking button in place, so the member can try
  // again. If the settings fail to open, the error is dropped and the step stays as it was.
  const isForGood = refused === 'for good';
  return (
    <View style={styles.step}>
      <StepTitle
        title="Where are you based?"
        subtitle="Use your current location or skip for now. This is optional and helps nearby recommendations."
      />
      {place ? (
        <View
          accessible
          aria-label={`Your location: ${place}`}
          style={[styles.place, { backgroundColor: colors.surface, borderColor: colors.border }]}
        >
          <Icon name="location" size={20} color={colors.accent} />
          <Text style={[type.subheading, styles.name, { color: colors.text }]}>{place}</Text>
        </View>
      ) : isForGood ? (
        <Button
          variant="secondary"
          label="Open settings"
          icon="settings-outline"
          onPress={() => void openAppSettings().catch(() => {})}
        />
      ) : (
        <Button
          label={isLocating ? 'Requesting…' : 'Use current location'}
          icon="location-outline"
          disabled={isLocating}
          onPress={() => void takeCurrentLocation(wizard)}
        />
      )}
      {!place && refused && (
        <Text role="status" style={[type.label, styles.refused, { color: colors.textMuted }]}>
          {isForGood
            ? "Your phone keeps your location from Livoza until you allow it in the phone's settings."
            : "Livoza wasn't allowed to see your location, and you can go on without it."}
        </Text>
      )}
      <Button variant="ghost" label="Skip for now" onPress={() => skipLocation(wizard)} />
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  place: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: control.height,
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.control,
  },
  name: { flex: 1 },
  refused: { textAlign: 'center' },
});
