import { useNavigation } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { Button } from '../../ui/Button';
import { haptic } from '../../ui/haptic';
import type { IconName } from '../../ui/Icon';
import { space } from '../../ui/tokens';
import type { MeetEvent } from '../meetEvent';
import { type MeetEventPage, registerForMeet } from './meetEventPage';
import { askToCancelMeetup, askToGiveUpPlace } from './meetEventQuestions';
import type { MeetStep } from './meetEventView';

const ICONS: Record<MeetStep['name'], IconName> = {
  claim: 'checkmark-circle-outline',
  pay: 'card-outline',
  event_waitlist: 'time-outline',
  cancel: 'close-circle-outline',
  cancelMeetup: 'close-circle-outline',
};

interface MeetEventStepsProps {
  page: MeetEventPage;
  event: MeetEvent;
  steps: readonly MeetStep[];
}

/** The buttons for what the member can do next. */
export function MeetEventSteps({ page, event, steps }: MeetEventStepsProps) {
  const navigation = useNavigation();
  const busy = useStore(page.state, (state) => state.busy);
  const take = (step: MeetStep) => {
    switch (step.name) {
      case 'pay':
        navigation.navigate('MeetCheckout', { eventId: event.id, title: event.title, priceLabel: step.priceLabel });
        break;
      case 'cancel':
        askToGiveUpPlace(page, event);
        break;
      case 'cancelMeetup':
        askToCancelMeetup(page);
        break;
      default:
        haptic.soft();
        void registerForMeet(page, step.name);
    }
  };
  return (
    <View style={styles.steps}>
      {steps.map((step) => (
        <Button
          key={step.name}
          label={step.label}
          icon={ICONS[step.name]}
          variant={isWayIn(step) ? 'primary' : 'ghost'}
          loading={busy === step.name}
          loadingLabel="One moment..."
          onPress={() => take(step)}
        />
      ))}
    </View>
  );
}

export const isWayIn = ({ name }: MeetStep): boolean => name !== 'cancel' && name !== 'cancelMeetup';

const styles = StyleSheet.create({
  steps: { gap: space.sm },
});
