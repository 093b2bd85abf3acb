import { StackActions, useNavigation } from '@react-navigation/native';
import type { ReactElement, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { openUrl } from '../../device/links';
import type { DateSlot } from '../../services/api/dateRecords';
import {
  chooseDateSlotPlace,
  confirmDateSlot,
  type DateFeedback,
  sayHereDateSlot,
  seeAgainDateSlot,
  sendDateSlotFeedback,
} from '../../services/api/datesApi';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useIsShort } from '../../ui/useRoom';
import { DateFact } from '../DateFact';
import { DateNote, DateTitle } from '../DateTexts';
import { comingByLine, isDateLive, nameOn, offLine, phoneLink, whenAndCity, whereText } from '../dateRules';
import { DateActionButton } from './DateActionButton';
import type { DatePage } from './datePage';

interface StageProps {
  page: DatePage;
  date: DateSlot;
}

/** Where a notice would take the room of what the date asks. */
export function SavedDateFact({ page }: { page: DatePage }) {
  const isSavedCopy = useStore(page.state, ({ problem }) => problem !== null);
  return isSavedCopy && <DateFact icon="cloud-offline-outline" text="Saved date. It may have changed." />;
}

/** The time and the place of a date, and what the other lets the member know. */
export function DateFacts({ page, date }: StageProps) {
  const isShort = useIsShort();
  const name = nameOn(date);
  const { them, place } = date;
  const news = isDateLive(date) ? them : null;
  const call = news?.phone ? phoneLink(news.phone) : null;
  return (
    <View style={styles.facts}>
      <DateFact icon="calendar-outline" text={whenAndCity(date)} />
      {isShort && <SavedDateFact page={page} />}
      {place && <DateFact icon="location-outline" text={whereText(place)} />}
      {news?.coming && !news.here && <DateFact icon="checkmark-circle-outline" text={`${name} is coming`} />}
      {news?.here && <DateFact icon="walk" text={`${name} is here`} tone="news" />}
      {news?.phone && (
        <DateFact
          icon="call"
          text={`${name}: ${news.phone}`}
          tone="news"
          onPress={call ? () => void openUrl(call).catch(() => {}) : undefined}
        />
      )}
    </View>
  );
}

/** What the date waits for, once it has been answered. */
export function DateStage({ page, date }: StageProps): ReactElement | null {
  const navigation = useNavigation();
  const name = nameOn(date);
  const { suggested_place: suggested, place, next_date_id: next } = date;
  switch (date.stage) {
    case 'waiting_for_them':
      return (
        <Stage
          title={date.invited_by_me ? `You asked ${name}` : 'You said yes'}
          copy={suggested ? `Waiting for ${name} to pick the place.` : `We'll tell you as soon as ${name} answers.`}
        />
      );
    case 'place_check':
      if (!suggested || !place) return null;
      return (
        <Stage title={`${name} said yes`} copy={`${name} would prefer ${suggested.name}.`}>
          <DateActionButton
            page={page}
            label={`${suggested.name} is fine`}
            action={(id, owner) => chooseDateSlotPlace(id, false, owner)}
          />
          <DateActionButton
            page={page}
            variant="ghost"
            label={`Keep ${place.name}`}
            action={(id, owner) => chooseDateSlotPlace(id, true, owner)}
          />
          {date.place_check_by_label && <DateNote isCentred text={`Answer by ${date.place_check_by_label}`} />}
        </Stage>
      );
    case 'confirm':
      return (
        <Stage title="Still coming?" copy={`Tap by ${date.confirm_by_label}.`}>
          <DateActionButton page={page} label="I'm coming" action={confirmDateSlot} />
          <MessageButton date={date} variant="ghost" />
        </Stage>
      );
    case 'on':
      return <DateIsOn page={page} date={date} />;
    case 'after':
      return (
        <Stage title="Did you meet?">
          {FEEDBACK.map(({ kind, label }) => (
            <DateActionButton
              key={kind}
              page={page}
              variant="secondary"
              label={label(name)}
              action={(id, owner) => sendDateSlotFeedback(id, kind, owner)}
            />
          ))}
        </Stage>
      );
    case 'again':
      return (
        <Stage title={`See ${name} again?`}>
          <DateActionButton page={page} label="Yes" action={(id, owner) => seeAgainDateSlot(id, true, owner)} />
          <DateActionButton
            page={page}
            variant="ghost"
            label="Not this time"
            action={(id, owner) => seeAgainDateSlot(id, false, owner)}
          />
        </Stage>
      );
    case 'again_wait':
      return date.both_again ? (
        <Stage title={`${name} said yes too`} copy={`${name} is picking a time.`} />
      ) : (
        <Stage title="You said yes" copy={`We'll tell you if ${name} says yes too.`} />
      );
    case 'plan':
      return (
        <Stage title={`${name} said yes too`} copy="Pick a time and a place.">
          <Button
            label="Plan your second date"
            onPress={() => navigation.navigate('DatePlan', { mode: 'second', dateId: date.id })}
          />
        </Stage>
      );
    case 'done':
      return next === null ? (
        <Stage title="Thanks for telling us" />
      ) : (
        <Stage title="Second date planned">
          <Button
            label="See your second date"
            onPress={() => navigation.dispatch(StackActions.push('DateSlot', { dateId: next }))}
          />
        </Stage>
      );
    case 'off':
      return <Stage title="This date is off" copy={offLine(date)} />;
    case 'answer':
    case 'unknown':
      return null;
  }
}

const FEEDBACK: readonly { kind: DateFeedback; label: (name: string) => string }[] = [
  { kind: 'met', label: () => 'We met' },
  { kind: 'they_did_not_come', label: (name) => `${name} didn't come` },
  { kind: 'i_did_not_go', label: () => "I didn't go" },
];

function DateIsOn({ page, date }: StageProps) {
  const name = nameOn(date);
  if (date.here) {
    return (
      <Stage title="You're here" copy={`We told ${name}.`}>
        <MessageButton date={date} />
      </Stage>
    );
  }
  return (
    <Stage title="It's a date" copy={date.coming ? 'See you there.' : comingByLine(date)}>
      {date.can_say_here && <DateActionButton page={page} label="I'm here" action={sayHereDateSlot} />}
      <MessageButton date={date} variant={date.can_say_here ? 'ghost' : 'primary'} />
    </Stage>
  );
}

function MessageButton({ date, variant }: { date: DateSlot; variant?: 'primary' | 'ghost' }) {
  const navigation = useNavigation();
  const { match_id: matchId, them } = date;
  if (matchId === null) return null;
  const openChat = () => {
    if (!them) return;
    const person = { userId: them.user_id, name: them.name, photoUrl: them.photos[0], verified: them.is_verified };
    // The date may have been opened over this very chat.
    navigation.navigate('Chat', { matchId, ...person }, { pop: true, merge: true });
  };
  return <Button variant={variant} label={`Message ${nameOn(date)}`} onPress={openChat} />;
}

function Stage({ title, copy, children }: { title: string; copy?: string; children?: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.stage}>
      <View style={styles.texts}>
        <DateTitle text={title} />
        {copy && <Text style={[type.body, { color: colors.textSoft }]}>{copy}</Text>}
      </View>
      {children && <View style={styles.buttons}>{children}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  facts: { gap: space.sm },
  stage: { gap: space.lg },
  texts: { gap: space.xs },
  buttons: { gap: space.sm },
});
