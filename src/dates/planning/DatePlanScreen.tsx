import { type RouteProp, useRoute } from '@react-navigation/native';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardAwareScrollView, KeyboardStickyView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { useHardwareBack } from '../../auth/wayBack';
import { FORM_KEYBOARD_DISMISS } from '../../device/keyboardDismiss';
import { Button } from '../../ui/Button';
import { ChoiceChip } from '../../ui/ChoiceChip';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { haptic } from '../../ui/haptic';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, GUTTER, space } from '../../ui/tokens';
import { useCloseScreen, useReplaceScreen } from '../../ui/useCloseScreen';
import { DateSummary } from '../DateSummary';
import { DateNote, DateQuestion, DateTitle } from '../DateTexts';
import { chosenWhere, placeChoiceReady, whenAndCity } from '../dateRules';
import { PlaceInput } from '../PlaceInput';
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

const readPurpose = (params: PlanParams): PlanPurpose =>
  params?.mode === 'second'
    ? { mode: 'second', dateId: Number(params.dateId) }
    : { mode: 'invite', userId: Number(params?.userId) };

/** A date with somebody the member knows: when, where, and both once more. */
export function DatePlanScreen({ accountKey }: DatePlanScreenProps) {
  const { params } = useRoute<RouteProp<{ DatePlan: PlanParams }>>();
  const purpose = readPurpose(params);
  // Another person may be asked in the place of this one.
  return <Planning key={`${accountKey}:${JSON.stringify(purpose)}`} accountKey={accountKey} purpose={purpose} />;
}

const titleOf = ({ mode }: PlanPurpose): string => (mode === 'invite' ? 'Ask on a date' : 'Second date');

function Planning({ accountKey, purpose }: DatePlanScreenProps & { purpose: PlanPurpose }) {
  const close = useCloseScreen('Meets');
  const { value: offer, ...needed } = useNeeded(() => fetchPlanOffer(purpose, accountKey));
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

function OpenPlan({ accountKey, purpose, offer, onClose }: OpenPlanProps) {
  const [plan] = useState(() => openDatePlan(purpose, accountKey, offer.city));
  const step = useStore(plan.state, (state) => state.step);
  const goBack = () => {
    if (!stepBack(plan)) onClose();
  };
  useHardwareBack(goBack);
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

/** Below the field that is written in, the places that fit stay in sight. */
const ROOM_FOR_PICKS = control.heightCompact + 2 * space.md;

/** The way on lies under the thumb, and on the keyboard when that is open. */
function StepFrame({ action, children }: { action?: ReactNode; children: ReactNode }) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  const [footerHeight, setFooterHeight] = useState(0);
  const room = Math.max(bottom, space.md);
  return (
    <>
      <KeyboardAwareScrollView
        bottomOffset={footerHeight + ROOM_FOR_PICKS}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={FORM_KEYBOARD_DISMISS}
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={[styles.content, !action && { paddingBottom: bottom + space.xxl }]}
      >
        {children}
      </KeyboardAwareScrollView>
      {action && (
        <KeyboardStickyView
          offset={{ opened: room - space.sm }}
          onLayout={({ nativeEvent }) => setFooterHeight(nativeEvent.layout.height)}
          style={[styles.footer, { paddingBottom: room, backgroundColor: colors.background }]}
        >
          {action}
        </KeyboardStickyView>
      )}
    </>
  );
}

function WhenStep({ plan: { state }, offer }: StepProps) {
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

function WhereStep({ plan, offer }: StepProps) {
  const { state } = plan;
  const { city, place } = useStore(state);
  return (
    <StepFrame
      action={
        <Button label="Next" disabled={!placeChoiceReady(place)} onPress={() => state.setState({ step: 'confirm' })} />
      }
    >
      <DateTitle text="Where?" />
      {offer.cities.length > 1 && <Cities plan={plan} cities={offer.cities} />}
      <PlaceInput
        value={place}
        onChange={(changed) => state.setState({ place: changed })}
        quickPicks={placesIn(offer, city)}
      />
    </StepFrame>
  );
}

const placesIn = ({ places }: PlanOffer, city: string | null) => (city === null ? [] : (places[city] ?? []));

function Cities({ plan, cities }: { plan: DatePlan; cities: readonly string[] }) {
  const { city: chosen, showsAllCities } = useStore(plan.state);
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
            chooseCity(plan, city);
          }}
        />
      ))}
      {shown.length < cities.length && (
        <Button
          label="More cities"
          variant="ghost"
          compact
          onPress={() => plan.state.setState({ showsAllCities: true })}
        />
      )}
    </View>
  );
}

function ConfirmStep({ plan, offer }: StepProps) {
  const replace = useReplaceScreen();
  const { time, city, place, isSending } = useStore(plan.state);
  const { name } = offer;
  const isInvite = plan.purpose.mode === 'invite';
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
  scroll: { flex: 1 },
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm, paddingBottom: space.lg },
  footer: { paddingTop: space.sm, paddingHorizontal: GUTTER },
  cities: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
