import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { noteHappyMoment } from '../../prompts/happyMoments';
import type { DateSlot } from '../../services/api/dateRecords';
import { answerDateSlot } from '../../services/api/datesApi';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useIsShort } from '../../ui/useRoom';
import { DateFact } from '../DateFact';
import { DateSummary } from '../DateSummary';
import { DateNote, DateTitle } from '../DateTexts';
import { chosenWhere, nameAndAge, nameOn, placeChoiceReady, whenAndCity, whereText } from '../dateRules';
import { PlaceInput } from '../PlaceInput';
import { StepFrame } from '../StepFrame';
import { DateActionButton } from './DateActionButton';
import { DateFrame } from './DateFrame';
import { SavedDateFact } from './DateStage';
import { actOnDate, type DatePage, isChoosingPlace, suggestOtherPlace } from './datePage';

interface StepProps extends Pick<ComponentProps<typeof StepFrame>, 'refreshControl'> {
  page: DatePage;
  date: DateSlot;
}

/** A yes takes three steps: whom, where, and both once more. */
export function DateAnswerSteps(props: StepProps) {
  const step = useStore(props.page.state, (state) => state.step);
  if (step === 'place') return <PlaceStep {...props} />;
  return step === 'confirm' ? <ConfirmStep {...props} /> : <PersonStep {...props} />;
}

function newsOfThem(date: DateSlot): string | null {
  if (!date.them?.said_yes) return null;
  const name = nameOn(date);
  if (date.kind === 'second') return `${name} wants to see you again`;
  if (date.kind === 'invite') return `${name} asked you`;
  return date.my_role === 'first' ? `${name} picked you` : `${name} said yes`;
}

function PersonStep({ page, date, refreshControl }: StepProps) {
  const { colors } = useAppTheme();
  const busy = useStore(page.state, (state) => state.busy);
  const news = newsOfThem(date);
  const sayNo = () =>
    showAlert({
      title: `Not ${nameOn(date)}?`,
      message: date.kind === 'pool' ? "We'll keep looking for this time." : "We'll let them know.",
      buttons: [
        { text: 'Back', style: 'cancel' },
        {
          text: 'No',
          style: 'destructive',
          onPress: () => void actOnDate(page, 'No', (id, owner) => answerDateSlot(id, false, null, owner)),
        },
      ],
    });
  const isShort = useIsShort();
  const bio = date.them?.bio && (
    <Text numberOfLines={2} style={[type.body, { color: colors.textSoft }]}>
      {date.them.bio}
    </Text>
  );
  return (
    <DateFrame
      date={date}
      refreshControl={refreshControl}
      // On a low phone, the photo tells more of somebody than two lines do.
      more={isShort && bio}
      action={
        <>
          <Button label="Yes" disabled={busy !== null} onPress={() => page.state.setState({ step: 'place' })} />
          <Button label="No" variant="ghost" loading={busy === 'No'} disabled={busy !== null} onPress={sayNo} />
          {date.answer_by_label && <DateNote isCentred text={`Answer by ${date.answer_by_label}`} />}
        </>
      }
    >
      <View style={styles.facts}>
        <DateFact icon="calendar-outline" text={whenAndCity(date)} />
        <SavedDateFact page={page} />
        {news && <DateFact icon="heart" text={news} tone="news" />}
        {!isShort && bio}
      </View>
    </DateFrame>
  );
}

function placeHeading({ my_role }: DateSlot, isSuggesting: boolean): string {
  if (my_role === 'first') return 'Where would you like to meet?';
  return isSuggesting ? 'Where would you rather meet?' : "Where you'll meet";
}

function PlaceStep({ page, date, refreshControl }: StepProps) {
  const { state } = page;
  const choice = useStore(state, ({ place }) => place);
  const isSuggesting = useStore(state, (current) => current.isSuggesting);
  const busy = useStore(state, (current) => current.busy);
  const { place, places, my_role, can_suggest_place } = date;
  const name = nameOn(date);
  const isChoosing = isChoosingPlace(date, isSuggesting);
  const theirPlace = my_role === 'second' ? place : null;
  return (
    <StepFrame
      refreshControl={refreshControl}
      action={
        <Button
          label="Next"
          disabled={busy !== null || (isChoosing && !placeChoiceReady(choice))}
          onPress={() => state.setState({ step: 'confirm' })}
        />
      }
    >
      <DateTitle text={placeHeading(date, isSuggesting)} />
      {theirPlace && !isSuggesting && <TheirPlace place={theirPlace} note={`${name} picked it.`} />}
      {theirPlace && isSuggesting && (
        <DateNote text={`${name} decides. If ${name} keeps ${theirPlace.name}, the date stays there.`} />
      )}
      {isChoosing && (
        <PlaceInput
          value={choice}
          onChange={(changed) => state.setState({ place: changed })}
          quickPicks={isSuggesting ? places.filter(({ id }) => id !== place?.id) : places}
        />
      )}
      {theirPlace && can_suggest_place && (
        <Button
          variant="ghost"
          label={isSuggesting ? `Keep ${theirPlace.name}` : 'Suggest another place'}
          onPress={() => suggestOtherPlace(page, !isSuggesting)}
        />
      )}
    </StepFrame>
  );
}

function TheirPlace({ place, note }: { place: NonNullable<DateSlot['place']>; note: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.theirPlace}>
      <Card style={[styles.place, { backgroundColor: colors.accentSoft, borderColor: colors.accent }]}>
        <Icon name="location" size={22} color={colors.accent} />
        <View style={styles.placeTexts}>
          <Text style={[type.subheading, { color: colors.text }]}>{place.name}</Text>
          {place.address && <Text style={[type.label, { color: colors.textSoft }]}>{place.address}</Text>}
        </View>
      </Card>
      <DateNote text={note} />
    </View>
  );
}

function ConfirmStep({ page, date, refreshControl }: StepProps) {
  const { place, isSuggesting } = useStore(page.state);
  const { my_role, place: theirs } = date;
  const isChoosing = isChoosingPlace(date, isSuggesting);
  const name = nameOn(date);
  const sayYes = async (dateId: number, owner: string) => {
    const answered = await answerDateSlot(dateId, true, isChoosing ? place : null, owner);
    if (answered.status === 'on') noteHappyMoment('date');
    return answered;
  };
  return (
    <StepFrame refreshControl={refreshControl} action={<DateActionButton page={page} label="Yes" action={sayYes} />}>
      <DateTitle text="Your date" />
      <DateSummary
        who={nameAndAge(date)}
        when={whenAndCity(date)}
        where={isChoosing ? chosenWhere(date.places, place) : whereText(theirs)}
      />
      {my_role === 'second' && isSuggesting && theirs && (
        <DateNote text={`If ${name} keeps ${theirs.name}, you'll meet there.`} />
      )}
    </StepFrame>
  );
}

const styles = StyleSheet.create({
  facts: { gap: space.sm },
  theirPlace: { gap: space.sm },
  place: { flexDirection: 'row', alignItems: 'center' },
  placeTexts: { flex: 1 },
});
