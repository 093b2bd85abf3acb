import { StyleSheet, View } from 'react-native';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { SectionLabel } from '../../ui/SectionLabel';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { HostedMeetup } from '../hosting/meetupsApi';
import { canOpenHostedMeetup, hostedMeetupLine } from './meetCardTexts';

const TITLE = 'Meetups you host';

interface HostedMeetupsProps {
  meetups: readonly HostedMeetup[];
  onOpen: (meetup: HostedMeetup) => void;
  onCancel: (meetup: HostedMeetup) => void;
}

/** What the member suggested, and what became of it. */
export function HostedMeetups({ meetups, onOpen, onCancel }: HostedMeetupsProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.block}>
      <SectionLabel style={styles.label}>{TITLE}</SectionLabel>
      <Card style={styles.card}>
        {meetups.map((meetup, index) => (
          <View key={meetup.id} style={index > 0 && [styles.line, { borderTopColor: colors.border }]}>
            <HostedRow meetup={meetup} onOpen={onOpen} onCancel={onCancel} />
          </View>
        ))}
      </Card>
    </View>
  );
}

interface HostedRowProps extends Omit<HostedMeetupsProps, 'meetups'> {
  meetup: HostedMeetup;
}

function HostedRow({ meetup, onOpen, onCancel }: HostedRowProps) {
  const { colors } = useAppTheme();
  const { title, state, reason, can_cancel } = meetup;
  const canOpen = canOpenHostedMeetup(meetup);
  const line = hostedMeetupLine(meetup);
  const content = (
    <>
      <View style={styles.words}>
        <Text numberOfLines={2} style={[type.bodyStrong, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[type.caption, { color: colors.textMuted }]}>{line}</Text>
        {reason && <Text style={[type.caption, { color: colors.textSoft }]}>{reason}</Text>}
      </View>
      {state === 'waiting' && can_cancel && (
        <Button
          compact
          variant="ghost"
          label="Cancel"
          accessibilityLabel={`Cancel ${title}`}
          style={styles.cancel}
          onPress={() => onCancel(meetup)}
        />
      )}
      {canOpen && <Icon name="chevron-forward" size={16} color={colors.textMuted} />}
    </>
  );
  if (!canOpen) return <View style={styles.row}>{content}</View>;
  return (
    <PressableScale
      role="button"
      aria-label={`${title}. ${line}`}
      pressScale={0.985}
      onPress={() => onOpen(meetup)}
      style={styles.row}
    >
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  block: { marginBottom: space.lg },
  label: { marginTop: 0 },
  card: { gap: 0, padding: 0 },
  line: { borderTopWidth: StyleSheet.hairlineWidth },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 62,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
  },
  words: { flex: 1, gap: 1 },
  cancel: { marginVertical: -space.xs, marginRight: -space.sm, paddingHorizontal: space.sm },
});
