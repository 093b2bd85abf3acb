import { useNavigation } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';
import { MAP_SEARCH_URL } from '../../config';
import { openUrl } from '../../device/links';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, space, type } from '../../ui/tokens';
import type { MeetEvent } from '../meetEvent';
import { type MeetFact, MeetFacts } from './MeetFacts';
import { MeetHero } from './MeetHero';
import { askToReportMeetup } from './meetEventQuestions';
import type { MeetEventView } from './meetEventView';

interface MeetEventDetailsProps {
  event: MeetEvent;
  view: MeetEventView;
}

/** What the event is, where the member stands with it, and the doors that their place opens. */
export function MeetEventDetails({ event, view }: MeetEventDetailsProps) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const { id: eventId, title } = event;
  const standing = [...venueFacts(view), ...statusFacts(view)];
  const verify = () => navigation.navigate('Verification');
  return (
    <>
      {view.off && <MeetFacts facts={[{ icon: 'close-circle-outline', label: 'Please note', value: view.off }]} />}
      <MeetHero cover={event.cover_image_url} host={view.host} title={title} place={view.place} />
      <MeetFacts facts={[{ icon: 'calendar-outline', label: 'When', value: view.time }, ...ticketFacts(view)]} />
      <View style={styles.about}>
        <Text role="heading" style={[type.heading, { color: colors.text }]}>
          {view.aboutTitle}
        </Text>
        <Text style={[type.body, { color: colors.textSoft }]}>{view.about}</Text>
      </View>
      {standing.length > 0 && <MeetFacts facts={standing} />}
      {(view.chat || view.hasTicket) && (
        <View style={styles.doors}>
          {view.chat === 'open' && (
            <Button
              variant="secondary"
              icon="chatbubbles-outline"
              label="Group chat"
              onPress={() => navigation.navigate('MeetChat', { eventId, title })}
            />
          )}
          {view.chat === 'verify' && (
            <Button
              variant="secondary"
              icon="shield-checkmark-outline"
              label="Get verified to join the group chat"
              onPress={verify}
            />
          )}
          {view.hasTicket && (
            <Button
              variant="secondary"
              icon="qr-code-outline"
              label="My QR ticket"
              onPress={() => navigation.navigate('MeetTicket', { eventId, title })}
            />
          )}
        </View>
      )}
      {view.isOnBalanceList && (
        <Text style={[styles.note, { color: colors.textSoft }]}>
          You're on the balance list — we keep these free events even, and we'll confirm your seat as spots open.
        </Text>
      )}
      {view.blockReason !== '' && (
        <View style={styles.doors}>
          <Text style={[styles.note, { color: colors.textSoft }]}>{view.blockReason}</Text>
          {view.canVerify && (
            <Button
              variant="secondary"
              icon="shield-checkmark-outline"
              label="Verify profile to book"
              onPress={verify}
            />
          )}
        </View>
      )}
    </>
  );
}

const ticketFacts = ({ ticket }: MeetEventView): MeetFact[] =>
  ticket ? [{ icon: 'ticket-outline', label: 'Your ticket', value: ticket }] : [];

function venueFacts({ venue }: MeetEventView): MeetFact[] {
  if (!venue) return [];
  const { title: label, text: value, search } = venue;
  if (search === null) return [{ icon: 'lock-closed-outline', label, value, isAside: true }];
  const openMap = () => void openUrl(`${MAP_SEARCH_URL}?q=${encodeURIComponent(search)}`).catch(() => {});
  return [{ icon: 'map-outline', label, value, onPress: openMap }];
}

const statusFacts = ({ status }: MeetEventView): MeetFact[] =>
  status ? [{ icon: 'person-circle-outline', label: 'Your status', value: status }] : [];

/** Tells whom to trust with the evening, and where to turn otherwise. */
export function MeetSafety({ event, view }: MeetEventDetailsProps) {
  const { colors } = useAppTheme();
  const { reportedHost } = view;
  return (
    <View style={styles.safety}>
      <View style={styles.line}>
        <Icon name="shield-checkmark-outline" size={18} color={colors.textMuted} />
        <Text style={[styles.safetyText, { color: colors.textMuted }]}>{view.safety}</Text>
      </View>
      {reportedHost !== null && (
        <PressableScale
          accessibilityRole="button"
          onPress={() => askToReportMeetup(event, reportedHost)}
          style={styles.report}
        >
          <Text style={[styles.reportText, { color: colors.textMuted }]}>Report this meetup</Text>
        </PressableScale>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  about: { gap: space.sm, marginTop: space.sm },
  doors: { gap: space.md },
  note: { ...type.body, textAlign: 'center' },
  safety: { gap: space.xs, marginTop: space.sm },
  line: { flexDirection: 'row', gap: space.sm },
  safetyText: { ...type.label, flex: 1 },
  report: { alignSelf: 'center', minHeight: control.heightCompact, justifyContent: 'center' },
  reportText: { ...type.label, textDecorationLine: 'underline' },
});
