/*
 * Leads through the planning of a date in three steps and sends the result. The route says whether
 * a person is invited or a second date is planned, and this purpose decides which offer is loaded
 * and how the screens are worded. Once the offer is there, a plan is opened that holds the current
 * step and all choices; the steps read and change it directly, so moving on or back is a change of
 * its state. After sending, the date that came of it opens in place of this screen.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { Button } from '../../ui/Button';
import { ChoiceChip } from '../../ui/ChoiceChip';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { haptic } from '../../ui/haptic';
import { space } from '../../ui/tokens';
import { useCloseScreen, useReplaceScreen } from '../../ui/useCloseScreen';
import { useHardwareBack } from '../../ui/wayBack';
import { DateSummary } from '../DateSummary';
import { DateNote, DateQuestion, DateTitle } from '../DateTexts';
import { chosenWhere, placeChoiceReady, whenAndCity } from '../dateRules';
import { PlaceInput } from '../PlaceInput';
import { StepFrame } from '../StepFrame';
import { NotYetThere, useNeeded } from '../useNeeded';
import {
  chooseCity,
  type DatePlan,
  fetchPlanOffer,
  openDatePlan,
  type PlanOffer,
  type PlanPurpose,
  sendDatePlan,
  shownCities,
  stepBack,
} from './datePlan';
import { TimePills } from './TimePills';

interface DatePlanScreenProps {
  accountKey: string;
}

type PlanParams = { mode?: unknown; userId?: unknown; dateId?: unknown } | undefined;

/**
 * Only the exact mode "second" plans a second date; anything else is read as an invitation. Ids
 * may come as text, so "7" becomes 7.
 */
const readPurpose = (params: PlanParams): PlanPurpose =>
  params?.mode === 'second'
    ? { mode: 'second', dateId: Number(params.dateId) }
    : { mode: 'invite', userId: Number(params?.userId) };

/** A date with somebody the member knows: when, where, and both once more. */
export function DatePlanScreen({ accountKey }: DatePlanScreenProps) {
  const { params } = useRoute<RouteProp<{ DatePlan: PlanParams }>>();
  // This object is built anew on each render, so the key below uses its text, such as
  // {"mode":"invite","userId":2}. An equal purpose then keeps the plan, and another one starts
  // afresh.
  const purpose = readPurpose(params);
  // Another person may be asked in the place of this one.
  return <Planning key={`${accountKey}:${JSON.stringify(purpose)}`} accountKey={accountKey} purpose={purpose} />;
}

const titleOf = ({ mode }: PlanPurpose): string => (mode === 'invite' ? 'Ask on a date' : 'Second date');

function Planning({ accountKey, purpose }: DatePlanScreenProps & { purpose: PlanPurpose }) {
  const close = useCloseScreen('Meets');
  const { value: offer, ...needed } = useNeeded(() => fetchPlanOffer(purpose, accountKey));
  // The value has three forms: nothing yet, a text that says why there is no offer, or the offer
  // itself. The text has to be ruled out before any field is read.
  if (offer && typeof offer !== 'string') {
    return <OpenPlan accountKey={accountKey} purpose={purpose} offer={offer} onClose={close} />;
  }
  return (
    <HeadedScreen title={titleOf(purpose)} onBack={close}>
      {offer ? (
        <EmptyState icon="calendar-outline" title={offer} action={{ label: 'Back', onPress: close }} />
      ) : (
        <NotYetThere {...needed} />
      )}
    </HeadedScreen>
  );
}

interface OpenPlanProps extends DatePlanScreenProps {
  purpose: PlanPurpose;
  offer: PlanOffer;
  onClose: () => void;
}

/**
 * Mounted only with an offer in hand, because the plan takes its first city from it.
 */
function OpenPlan({ accountKey, purpose, offer, onClose }: OpenPlanProps) {
  // The function runs on the first render only. Opening a plan on each render would throw away the
  // choices and return to the first step.
  const [plan] = useState(() => openDatePlan(purpose, accountKey, offer.city));
  // Listens to the step alone, so that typing a place does not render this frame again.
  const step = useStore(plan.state, (state) => state.step);
  const goBack = () => {
    // From "confirm" this leads to "where" and then to "when". There stepBack returns false and
    // the screen closes.
    if (!stepBack(plan)) onClose();
  };
  useHardwareBack(goBack);
  // Every step that the plan knows needs its entry here.
  const Step = { when: WhenStep, where: WhereStep, confirm: ConfirmStep }[step];
  return (
    <HeadedScreen title={titleOf(purpose)} onBack={goBack}>
      <Step key={step} plan={plan} offer={offer} />
    </HeadedScreen>
  );
}

interface StepProps {
  plan: DatePlan;
  offer: PlanOffer;
}

/**
 * A press stores the time and the next step in one change, so the place is not asked for without a
 * time.
 */
function WhenStep({ plan: { state }, offer }: StepProps) {
  // Null at first; after a step back, the earlier time is still marked.
  const chosen = useStore(state, ({ time }) => time);
  return (
    <StepFrame>
      <DateQuestion title="When?" note={`Pick a time for you and ${offer.name}.`} />
      <TimePills
        times={offer.slots}
        isChosen={({ at }) => at === chosen?.at}
        onPick={(time) => state.setState({ time, step: 'where' })}
      />
    </StepFrame>
  );
}

/**
 * The city is null here if the offer named none to begin with. "Next" then waits for both a city
 * and a place that is ready.
 */
function WhereStep({ plan, offer }: StepProps) {
  const { state } = plan;
  const { city, place } = useStore(state);
  // The heading goes by the city of the offer, not by the chosen one, so it does not change under
  // the member's finger.
  return (
    <StepFrame
      action={
        <Button
          label="Next"
          disabled={city === null || !placeChoiceReady(place)}
          onPress={() => state.setState({ step: 'confirm' })}
        />
      }
    >
      {offer.city === null ? (
        <DateQuestion title="Where?" note={`Pick a city and a place for you and ${offer.name}.`} />
      ) : (
        <DateTitle text="Where?" />
      )}
      {offer.cities.length > 1 && <Cities plan={plan} cities={offer.cities} />}
      <PlaceInput
        value={place}
        onChange={(changed) => state.setState({ place: changed })}
        quickPicks={placesIn(offer, city)}
      />
    </StepFrame>
  );
}

/**
 * Without a city, or for a city that has no list of its own, there is nothing to pick from: places
 * for Harare alone give an empty list for Bulawayo.
 */
const placesIn = ({ places }: PlanOffer, city: string | null) => (city === null ? [] : (places[city] ?? []));

function Cities({ plan, cities }: { plan: DatePlan; cities: readonly string[] }) {
  const { city: chosen, showsAllCities } = useStore(plan.state);
  // Of five cities with the last one chosen, the first three and that one are shown. Four are
  // fewer than five, so the button for more stays until it is pressed.
  const shown = shownCities(cities, chosen, showsAllCities);
  return (
    <View role="radiogroup" aria-label="City" style={styles.cities}>
      {shown.map((city) => (
        <ChoiceChip
          key={city}
          role="radio"
          aria-checked={city === chosen}
          label={city}
          isChosen={city === chosen}
          onPress={() => {
            haptic.select();
            // Goes through chooseCity and not a plain change of state, because a place picked for
            // one city must not be kept for another.
            chooseCity(plan, city);
          }}
        />
      ))}
      {shown.length < cities.length && (
        <Button
          label="More cities"
          variant="ghost"
          compact
          style={styles.moreCities}
          onPress={() => plan.state.setState({ showsAllCities: true })}
        />
      )}
    </View>
  );
}

function ConfirmStep({ plan, offer }: StepProps) {
  const replace = useReplaceScreen();
  // Time and city may be null in the store, but the two steps before this one set them. The empty
  // texts below only satisfy the types.
  const { time, city, place, isSending } = useStore(plan.state);
  const { name } = offer;
  const isInvite = plan.purpose.mode === 'invite';
  // Not awaited: sendDatePlan tells a failure itself and ignores a second press while it is
  // sending. The id may also belong to a date that an earlier attempt had already brought about.
  const send = () => void sendDatePlan(plan, (dateId) => replace('DateSlot', { dateId }));
  return (
    <StepFrame action={<Button label={isInvite ? `Ask ${name}` : 'Yes'} loading={isSending} onPress={send} />}>
      <DateTitle text={isInvite ? `Ask ${name}` : 'Your second date'} />
      <DateSummary
        who={name}
        when={whenAndCity({ slot_label: time?.label ?? '', city: city ?? '' })}
        where={chosenWhere(placesIn(offer, city), place)}
      />
      <DateNote
        isCentred
        text={isInvite ? `Free. ${name} can say yes, suggest another place or no.` : `${name} is asked next.`}
      />
    </StepFrame>
  );
}

const styles = StyleSheet.create({
  cities: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  /** Begins where the chips above it do. */
  moreCities: { paddingHorizontal: 0 },
});
