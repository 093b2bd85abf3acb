/*
 * Turns the route's loosely typed parameters into a ticket and shows its payment, one part per
 * step. The outer screen refuses an event id that isn't a number. The inner one creates a
 * checkout, opens it on mount, leaves it on unmount and draws from its store. Presses go to the
 * functions of ticketCheckout together with that checkout, and the step in the store decides which
 * part is on screen.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { textOrEmpty } from '../../services/requests/replyShapes';
import { EmptyState } from '../../ui/EmptyState';
import { FormScroll } from '../../ui/FormScroll';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space } from '../../ui/tokens';
import { useCloseScreen, useReplaceScreen } from '../../ui/useCloseScreen';
import { CheckoutOutcome, isOutcomeStep } from './CheckoutOutcome';
import type { Ticket } from './checkoutContext';
import { checkoutTools } from './checkoutTools';
import { PaymentDetails } from './PaymentDetails';
import { PaymentMethods } from './PaymentMethods';
import { isProgressStep, PaymentProgress } from './PaymentProgress';
import { TicketSummary } from './TicketSummary';
import {
  changeMethod,
  chooseMethod,
  createCheckout,
  leave,
  open,
  openPage,
  pay,
  tryAgain,
  typePhone,
} from './ticketCheckout';

/**
 * Typed as unknown, so that each value has to be converted before use.
 */
interface CheckoutParams {
  eventId?: unknown;
  title?: unknown;
  priceLabel?: unknown;
}

/** Lets a member pay for one ticket. */
export function MeetCheckoutScreen({ accountKey }: { accountKey: string }) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const { params = {} } = useRoute<RouteProp<{ MeetCheckout: CheckoutParams | undefined }>>();
  const close = useCloseScreen('Meets');
  // Number(null) would be 0 and pass as an id, so null and undefined become NaN first. '12' gives
  // 12, while 'abc' gives NaN and leads to the notice below.
  const eventId = Number(params.eventId ?? Number.NaN);
  // A title of nothing but spaces is trimmed away and falls back as well.
  const title = textOrEmpty(params.title).trim() || 'Livoza Meet';
  const priceLabel = textOrEmpty(params.priceLabel).trim() || 'Ticket';

  // A change of account, event or price label changes the key and so mounts a new TicketCheckout;
  // without it the old checkout would go on with the old ticket. A new title alone keeps the
  // running one.
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      <ScreenHeader title="Event checkout" icon="close" backLabel="Close checkout" onBack={close} />
      {Number.isFinite(eventId) ? (
        <TicketCheckout
          key={`${accountKey}:${eventId}:${priceLabel}`}
          ticket={{ eventId, title, owner: accountKey, priceLabel }}
          onClose={close}
        />
      ) : (
        <EmptyState
          icon="alert-circle-outline"
          title="Ticket unavailable"
          text="This event checkout link is not valid."
        />
      )}
    </View>
  );
}

function TicketCheckout({ ticket, onClose }: { ticket: Ticket; onClose: () => void }) {
  const replace = useReplaceScreen();
  // Created once per mount from the first ticket; later renders don't replace it.
  const [checkout] = useState(() => createCheckout(ticket, checkoutTools));
  const state = useStore(checkout.state);
  // Pairs each opening with a leave, also when the member closes the screen halfway through a
  // payment.
  useEffect(() => {
    open(checkout);
    return () => leave(checkout);
  }, [checkout]);

  const { eventId, title } = ticket;
  const openTicket = () => replace('MeetTicket', { eventId, title });

  // The price label is read from the checkout's state, not from the ticket, so it follows what the
  // state holds. The two step tests also narrow the type, as the parts they guard accept only
  // their own steps.
  return (
    <FormScroll style={styles.content}>
      <TicketSummary title={title} priceLabel={state.priceLabel} />
      {state.step === 'method' && <PaymentMethods onChoose={(method) => chooseMethod(checkout, method)} />}
      {state.step === 'details' && (
        <PaymentDetails
          state={state}
          onChangeMethod={() => changeMethod(checkout)}
          onTypePhone={(text) => typePhone(checkout, text)}
          onPay={() => pay(checkout)}
        />
      )}
      {isProgressStep(state.step) && (
        <PaymentProgress step={state.step} state={state} onOpenPage={() => void openPage(checkout)} onClose={onClose} />
      )}
      {isOutcomeStep(state.step) && (
        <CheckoutOutcome
          step={state.step}
          message={state.message}
          onOpenTicket={openTicket}
          onTryAgain={() => tryAgain(checkout)}
          onClose={onClose}
        />
      )}
    </FormScroll>
  );
}

/**
 * Lets a short step fill the height, so that an outcome can centre its words in the space left.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, gap: space.xl },
});
