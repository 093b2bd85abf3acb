/*
 * Offers to turn on notifications, or to put it off. The outcome of asking is read from the
 * wizard's store, so the button changes its label and gains a checkmark when notificationsOn does.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { StepTitle } from '../../../answers/StepTitle';
import { Button } from '../../../ui/Button';
import { space } from '../../../ui/tokens';
import { useOneAtATime } from '../../../ui/useOneAtATime';
import { StepEmblem } from '../StepEmblem';
import { askForNotifications, skipNotifications } from '../wizardNotifications';
import type { StepProps } from './stepProps';

export function NotificationsStep({ wizard }: StepProps) {
  // Once this is true there is nothing left to ask: the main button is disabled and "Maybe later"
  // disappears.
  const isOn = useStore(wizard.state, (state) => state.notificationsOn);
  // There is a single action, so one key is enough; any running value disables the main button
  // until the request has ended.
  const { running, run } = useOneAtATime<'asking'>();
  return (
    <View style={styles.step}>
      <StepEmblem icon="notifications-outline" />
      <StepTitle
        title="Never miss a message from someone great"
        subtitle="Turn on notifications so you never miss a match or message."
      />
      <Button
        label={isOn ? 'Notifications are on' : 'Enable notifications'}
        icon={isOn ? 'checkmark' : undefined}
        disabled={isOn || running !== null}
        onPress={() => run('asking', () => askForNotifications(wizard))}
      />
      {!isOn && <Button variant="ghost" label="Maybe later" onPress={() => skipNotifications(wizard)} />}
    </View>
  );
}

const styles = StyleSheet.create({ step: { gap: space.sm } });
