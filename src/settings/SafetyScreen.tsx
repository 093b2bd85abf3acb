import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { LOCATION_SHARING_HELP_URL, SUPPORT_EMAIL } from '../config';
import { openUrl } from '../device/links';
import { Card } from '../ui/Card';
import { Icon, type IconName } from '../ui/Icon';
import { PageScroll } from '../ui/PageScroll';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { TipList } from './TipList';

const TIPS = [
  'Meet in a public place, such as a café, a restaurant or a park, for your first dates.',
  "Tell a friend or family member where you're going and who you're meeting.",
  'Trust your instincts: if something feels off, leave.',
  'Keep your first conversations in the app, and look for a verified profile before you meet.',
  "Never share financial information with someone you haven't met, and never send them money.",
  "Arrange your own transport, and don't rely on your date for a ride home.",
  'Go easy on alcohol on a first date, and stay alert.',
  'Meet during the day for the first few dates, until you feel comfortable.',
];

const open = (url: string): void => void openUrl(url).catch(() => {});

/** What to know before a date, and where to turn when something went wrong. */
export function SafetyScreen() {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  return (
    <PageScroll>
      <Text style={[type.body, { color: colors.textMuted }]}>
        Your safety comes first. Here are the essentials before you meet.
      </Text>
      <Advice
        icon="sparkles"
        title="Your First Date?"
        text="Be yourself: the right person will appreciate the real you. Take a deep breath. Have fun with it. Your date is probably just as nervous as you are."
        tone="accent"
      />
      <Advice
        icon="warning"
        title="In an Emergency?"
        text="If you feel unsafe, please contact your local emergency services immediately."
        tone="danger"
      />
      <Advice
        icon="location"
        title="Share Your Location"
        text="On first dates, share your live location with a friend or family member you trust. Open Google Maps, tap your avatar, then tap “Share location”."
      >
        <PressableScale
          role="link"
          accessibilityHint="Opens outside Livoza"
          onPress={() => open(LOCATION_SHARING_HELP_URL)}
          style={styles.link}
        >
          <Icon name="open-outline" size={16} color={colors.accent} />
          <Text style={[styles.linkLabel, { color: colors.accent }]}>How to share location on Google Maps</Text>
        </PressableScale>
      </Advice>
      <Card>
        <Text role="heading" style={[type.subheading, { color: colors.text }]}>
          Safety Tips for Dates
        </Text>
        <TipList tips={TIPS} />
      </Card>
      <Advice
        icon="shield-checkmark"
        title="Report a Safety Concern"
        text="If something happened on a date or you want to report a user, we're here to help. Your report is confidential."
        onPress={() => navigation.navigate('SOSReport')}
      />
      <Advice
        icon="chatbubble-ellipses"
        title="Need Help?"
        text={`Contact our safety team at ${SUPPORT_EMAIL}. We respond within 24 hours.`}
        onPress={() => open(`mailto:${SUPPORT_EMAIL}`)}
      />
    </PageScroll>
  );
}

interface AdviceProps {
  icon: IconName;
  title: string;
  text: string;
  tone?: 'accent' | 'danger';
  onPress?: () => void;
  children?: ReactNode;
}

function Advice({ icon, title, text, tone, onPress, children }: AdviceProps) {
  const { colors } = useAppTheme();
  const color = colors[tone ?? 'accent'];
  const card = (
    <Card style={[styles.card, tone && { borderColor: `${color}66`, backgroundColor: `${color}14` }]}>
      <View style={styles.head}>
        <Icon name={icon} size={22} color={color} />
        <Text
          role={onPress ? undefined : 'heading'}
          style={[styles.title, { color: tone === 'danger' ? color : colors.text }]}
        >
          {title}
        </Text>
        {onPress && <Icon name="chevron-forward" size={16} color={colors.textMuted} />}
      </View>
      <Text style={[type.body, { color: colors.textSoft }]}>{text}</Text>
      {children}
    </Card>
  );
  if (!onPress) return card;
  return (
    <PressableScale role="button" aria-label={`${title}. ${text}`} pressScale={0.985} onPress={onPress}>
      {card}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.sm },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  title: { ...type.subheading, flex: 1 },
  link: { flexDirection: 'row', alignItems: 'center', gap: space.sm, minHeight: control.icon },
  linkLabel: { ...type.labelStrong, flexShrink: 1 },
});
