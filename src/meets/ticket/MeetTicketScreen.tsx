import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { type ReactNode, useCallback, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { toFiniteNumber } from '../../services/finiteNumber';
import { refreshLoad, startLoad } from '../../services/sharedLoad';
import { Card } from '../../ui/Card';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { BackOnline } from '../../ui/useBackOnline';
import { useFocusedForegroundRefresh } from '../../ui/useFocusedForegroundRefresh';
import { type DrawnTicket, openMeetTicket, ticketExpiryLabel } from './meetTicket';
import { QrCode } from './QrCode';

interface MeetTicketScreenProps {
  accountKey: string;
}

type TicketParams = { eventId?: number | string; title?: string };

/** The member's ticket, as it is scanned at the door. */
export function MeetTicketScreen({ accountKey }: MeetTicketScreenProps) {
  const { params } = useRoute<RouteProp<{ MeetTicket: TicketParams | undefined }>>();
  const eventId = toFiniteNumber(params?.eventId);
  const title = params?.title?.trim() || 'Livoza Meet';
  if (eventId === undefined) {
    return (
      <Frame>
        <EmptyState icon="warning-outline" title="Ticket unavailable" text="Open your ticket from its event." />
      </Frame>
    );
  }
  return <TicketPage key={`${accountKey}:${eventId}`} accountKey={accountKey} eventId={eventId} title={title} />;
}

function TicketPage({ accountKey, eventId, title }: MeetTicketScreenProps & { eventId: number; title: string }) {
  const insets = useSafeAreaInsets();
  const [page] = useState(() => openMeetTicket(accountKey, eventId));
  const { ticket, isRefreshing, problem } = useStore(page.state);
  useFocusedForegroundRefresh(useCallback(() => void startLoad(page), [page]));
  const refresh = () => void refreshLoad(page);
  return (
    <Frame
      right={
        <IconButton
          name={isRefreshing ? 'hourglass-outline' : 'refresh'}
          accessibilityLabel="Refresh ticket"
          variant="plain"
          iconSize={22}
          busy={isRefreshing}
          onPress={refresh}
        />
      }
    >
      {problem && <BackOnline onOnline={refresh} />}
      {ticket ? (
        <ScrollView contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + space.xxl }]}>
          <TicketCard ticket={ticket} title={title} isOutdated={problem !== null} />
        </ScrollView>
      ) : problem ? (
        <EmptyState
          icon="warning-outline"
          title="Ticket unavailable"
          text={problem}
          action={{ label: 'Try again', onPress: refresh }}
        />
      ) : (
        <EmptyState icon="qr-code-outline" title="Preparing your ticket" text="Keep this screen open at check-in." />
      )}
    </Frame>
  );
}

interface TicketCardProps {
  ticket: DrawnTicket;
  title: string;
  /** The last refresh failed. */
  isOutdated: boolean;
}

function TicketCard({ ticket, title, isOutdated }: TicketCardProps) {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.card}>
      <Text style={[type.eyebrow, { color: colors.accent }]}>Signed Livoza ticket</Text>
      <Text role="heading" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      <View style={styles.code}>
        <QrCode code={ticket.code} size={CODE_SIZE} label={`Signed QR ticket for ${title}`} />
      </View>
      <View style={styles.line}>
        <Icon name="shield-checkmark" size={18} color={colors.success} />
        <Text style={[type.bodyStrong, { color: colors.text }]}>Confirmed ticket</Text>
      </View>
      <View>
        <Text style={[styles.detail, { color: colors.textSoft }]}>{ticketExpiryLabel(ticket.expires_at)}</Text>
        {Boolean(ticket.registration_id) && (
          <Text style={[styles.detail, { color: colors.textMuted }]}>Registration #{ticket.registration_id}</Text>
        )}
      </View>
      {isOutdated && (
        <Text role="alert" style={[styles.detail, styles.outdated, { color: colors.textSoft }]}>
          Showing the current ticket. Refresh failed.
        </Text>
      )}
    </Card>
  );
}

function Frame({ right, children }: { right?: ReactNode; children: ReactNode }) {
  const navigation = useNavigation();
  return (
    <HeadedScreen title="My QR ticket" onBack={() => navigation.goBack()} right={right}>
      {children}
    </HeadedScreen>
  );
}

const CODE_SIZE = 248;

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'center', paddingHorizontal: GUTTER, paddingTop: space.sm },
  card: { alignItems: 'center', gap: space.lg, paddingTop: space.xxl, paddingBottom: 2 * space.xl },
  title: { ...type.name, textAlign: 'center' },
  code: { padding: 10, borderRadius: radius.card, backgroundColor: '#FFFFFF' },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  detail: { ...type.label, textAlign: 'center' },
  // Its room is there from the start: the code would jump under the scanner as it comes and goes.
  outdated: { position: 'absolute', right: 0, bottom: space.md, left: 0 },
});
