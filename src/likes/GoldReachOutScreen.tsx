import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { ChatBubble } from '../chat/messages/ChatBubble';
import { showAlert } from '../device/alert';
import type { GoldReachOut } from '../services/api/likesApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { Avatar } from '../ui/Avatar';
import { ConversationBar, ConversationTitle } from '../ui/ConversationBar';
import { Icon, type IconName } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { KeyboardFrame } from '../ui/KeyboardFrame';
import { LoadingSpinner } from '../ui/LoadingSpinner';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { formatMessageTime } from '../ui/timeFormats';
import { control, GUTTER, radius, space, type } from '../ui/tokens';
import { useCloseScreen, useReplaceScreen } from '../ui/useCloseScreen';
import { ReplyField } from './ReplyField';
import {
  askToBlock,
  openReachOutConversation,
  type ReachOutExits,
  sendReply,
  visitReachOut,
} from './reachOutConversation';

interface GoldReachOutParams {
  reachOutId?: unknown;
  userId?: unknown;
  name?: string;
  photoUrl?: unknown;
}

const toNumber = (value: unknown): number => {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
};

/** One opening message, and the answer that makes a match of it. */
export function GoldReachOutScreen() {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const { params = {} } = useRoute<RouteProp<{ GoldReachOut: GoldReachOutParams | undefined }>>();
  const [conversation] = useState(() => openReachOutConversation(toNumber(params.reachOutId)));
  const { record, isSending, isBlocking } = useStore(conversation.state);
  const navigation = useNavigation();
  const exits = useExits();
  const visit = useEffectEvent(() => visitReachOut(conversation, exits));
  useEffect(() => {
    if (isFocused) return visit();
  }, [isFocused]);

  const name = decodeHtmlEntities(record?.name || params.name || 'Someone');
  const userId = record?.user_id ?? toNumber(params.userId);
  const photoUrl = record?.photo_url ?? (typeof params.photoUrl === 'string' ? params.photoUrl : null);
  const isRecipient = record?.role === 'recipient';
  const isDeclined = record?.status === 'declined';

  const report = () => navigation.navigate('SOSReport', { reportedUserId: userId, reportedUserName: name });
  const block = () => askToBlock(conversation, { userId, name }, exits);
  const askWhatToDo = () =>
    showAlert({
      title: name,
      buttons: [
        { text: 'Report', onPress: report },
        { text: 'Block', style: 'destructive', onPress: block },
        { text: 'Cancel', style: 'cancel' },
      ],
    });

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      <ConversationBar
        backLabel="Go back"
        onBack={exits.back}
        right={
          <IconButton
            name="ellipsis-horizontal"
            accessibilityLabel="Safety options"
            variant="plain"
            onPress={askWhatToDo}
          />
        }
      >
        <Avatar uri={photoUrl} size={40} />
        <View style={styles.titles}>
          <ConversationTitle role="heading">{name}</ConversationTitle>
          <View style={styles.line}>
            <Icon name="diamond" size={11} color={colors.gold} />
            <Text style={[type.caption, { color: colors.textMuted }]}>Priority reach-out</Text>
          </View>
        </View>
      </ConversationBar>
      {!record && conversation.id !== 0 ? (
        <View style={styles.loading}>
          <LoadingSpinner size="large" color={colors.accent} />
        </View>
      ) : (
        <KeyboardFrame>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.conversation}>
            {!isDeclined && (
              <View style={[styles.notice, { backgroundColor: colors.surfaceAccent }]}>
                <Icon name="lock-closed" size={15} color={colors.accent} />
                <Text style={[type.label, styles.noticeText, { color: colors.textSoft }]}>
                  {isRecipient
                    ? 'Reply to connect and unlock chat.'
                    : `Your opening message is sent. Chat unlocks when ${name} replies.`}
                </Text>
              </View>
            )}
            <Bubble record={record} sender={isRecipient ? name : null} />
            {isDeclined && (
              <Text style={[type.label, styles.closed, { color: colors.textMuted }]}>
                This reach-out is no longer available.
              </Text>
            )}
          </ScrollView>
          <View style={[styles.footer, { borderColor: colors.border }]}>
            <View style={styles.safety}>
              <SafetyAction label="Report" icon="flag-outline" color={colors.textSoft} onPress={report} />
              <View style={[styles.divider, { backgroundColor: colors.border }]} />
              <SafetyAction
                label="Block"
                icon="ban-outline"
                color={colors.danger}
                disabled={isBlocking}
                onPress={block}
              />
            </View>
            {isRecipient && record.status === 'pending' ? (
              <ReplyField
                reply={conversation.reply}
                isSending={isSending}
                onSend={() => void sendReply(conversation, exits)}
              />
            ) : (
              <View style={[styles.locked, { backgroundColor: colors.surfaceMuted }]}>
                <Icon name="lock-closed" size={16} color={colors.textMuted} />
                <Text numberOfLines={1} style={[type.body, styles.noticeText, { color: colors.textMuted }]}>
                  {isDeclined ? 'Reach-out closed' : `Waiting for ${name} to reply`}
                </Text>
              </View>
            )}
          </View>
        </KeyboardFrame>
      )}
    </View>
  );
}

interface SafetyActionProps {
  label: string;
  icon: IconName;
  color: string;
  disabled?: boolean;
  onPress: () => void;
}

function SafetyAction({ label, icon, color, disabled = false, onPress }: SafetyActionProps) {
  return (
    <PressableScale
      accessibilityRole="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[styles.safe, disabled && styles.off]}
    >
      <Icon name={icon} size={16} color={color} />
      <Text style={[type.label, { color }]}>{label}</Text>
    </PressableScale>
  );
}

/** The chat goes on from here, and has the same bubbles. An own message has no sender. */
const Bubble = ({ record, sender }: { record: GoldReachOut | null; sender: string | null }) => (
  <View style={sender === null ? styles.mine : styles.theirs}>
    <ChatBubble
      isOwn={sender === null}
      speaker={sender ?? 'You'}
      text={decodeHtmlEntities(record?.message)}
      note={formatMessageTime(record?.created_at) || 'Just now'}
    />
  </View>
);

/** The ways out. They act on this screen and no other, even when it lies under one or has gone. */
function useExits(): ReachOutExits {
  const navigation = useNavigation();
  const back = useCloseScreen('Likes');
  const replace = useReplaceScreen();
  return {
    back,
    openChat: ({ user_id: userId, name, photo_url }, matchId) =>
      replace('Chat', { matchId, userId, name, photoUrl: photo_url ?? undefined }),
    openLikes: () => navigation.navigate('Home', { screen: 'Likes' }, { pop: true }),
  };
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  titles: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  conversation: { flexGrow: 1, gap: space.xl, paddingHorizontal: GUTTER, paddingVertical: space.lg },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
    borderRadius: radius.row,
  },
  noticeText: { flexShrink: 1 },
  theirs: { alignItems: 'flex-start' },
  mine: { alignItems: 'flex-end' },
  closed: { textAlign: 'center' },
  footer: {
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingTop: space.xs,
    paddingBottom: space.md,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  safety: { flexDirection: 'row', alignItems: 'center' },
  safe: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: control.heightCompact,
  },
  off: { opacity: 0.45 },
  divider: { width: 1, height: 20 },
  locked: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    minHeight: 48,
    paddingHorizontal: space.lg,
    borderRadius: 24,
  },
});
