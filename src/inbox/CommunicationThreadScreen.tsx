import {
  CommonActions,
  type RouteProp,
  useFocusEffect,
  useNavigation,
  usePreventRemove,
  useRoute,
} from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { openUrl } from '../device/links';
import { toFiniteNumber } from '../services/finiteNumber';
import { startLoad } from '../services/sharedLoad';
import { Card } from '../ui/Card';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { KeyboardFrame } from '../ui/KeyboardFrame';
import { LoadFailed } from '../ui/LoadFailed';
import { PhotoViewer } from '../ui/PhotoViewer';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space, type } from '../ui/tokens';
import { useAskBeforeLeaving } from '../ui/useAskBeforeLeaving';
import type { ResolvedAppDestination } from './appDestination';
import { InboxActionButtons } from './InboxActionButtons';
import { changeDraft, followInboxThread, type InboxThread, NOT_REFRESHED, openInboxThread } from './inboxThread';
import { ThreadComposer } from './ThreadComposer';
import { ThreadMessage } from './ThreadMessage';
import { isUnsent } from './threadDraft';
import { discardDraft, restoreDraft, sendMessage } from './threadSending';

interface CommunicationThreadScreenProps {
  accountKey: string;
  /** The app's lock lies over it: nobody reads. */
  isLocked: boolean;
  onThreadRead: () => void;
}

type ThreadParams = { threadId?: number | string; mode?: 'new' };

/** One conversation with the team, or a notice from them; without a thread, the beginning of one. */
export function CommunicationThreadScreen(props: CommunicationThreadScreenProps) {
  const { params } = useRoute<RouteProp<{ CommunicationThread: ThreadParams | undefined }>>();
  const given = toFiniteNumber(params?.threadId) ?? 0;
  const threadId = given > 0 ? given : null;
  return <Thread key={`${threadId} ${props.accountKey}`} threadId={threadId} {...props} />;
}

type ThreadProps = CommunicationThreadScreenProps & { threadId: number | null };

function Thread({ threadId, accountKey, isLocked, onThreadRead }: ThreadProps) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const navigation = useNavigation();
  const [view] = useState(() => openInboxThread({ threadId, accountKey, onThreadRead }));
  const thread = useStore(view.state, (state) => state.thread);
  const hasMessages = useStore(view.state, (state) => state.hasMessages);
  const problem = useStore(view.state, (state) => state.problem);
  const [photo, setPhoto] = useState<string | null>(null);
  const { scrollToEnd, ...scrolling } = useStayAtEnd();
  useFocusEffect(useCallback(() => (isLocked ? undefined : followInboxThread(view)), [view, isLocked]));
  useEffect(() => void restoreDraft(view), [view]);

  const isNew = threadId === null;
  const isClosed = thread?.status === 'closed';
  const isReadOnly = thread?.user_reply_enabled === false;
  const canWrite = !isClosed && !isReadOnly;
  useStayUntilSent(view, canWrite);

  const send = async () => {
    haptic.soft();
    scrollToEnd();
    const begun = await sendMessage(view);
    if (begun !== null) navigation.setParams({ threadId: begun, mode: undefined });
  };
  const open = (destination: ResolvedAppDestination) => {
    if (destination.kind === 'url') openUrl(destination.url).catch(() => {});
    // Goes back to the screen if it is open already: a second "Home" would lie over the first.
    else navigation.dispatch(CommonActions.navigate(destination.routeName, destination.params, { pop: true }));
  };

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      <ScreenHeader
        title={isNew ? 'Contact Livoza' : thread?.subject || 'Message'}
        backLabel="Back to inbox"
        onBack={navigation.goBack}
      />
      {!isNew && !hasMessages ? (
        <Unloaded problem={problem} onRetry={() => void startLoad(view)} />
      ) : (
        <KeyboardFrame>
          <ScrollView
            {...scrolling}
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            style={styles.screen}
            contentContainerStyle={styles.content}
          >
            {isNew && <SubjectCard view={view} />}
            {thread?.messages.map((message) => (
              <ThreadMessage key={message.id} message={message} openPhoto={setPhoto} />
            ))}
            {isClosed && <ClosedNotice />}
            <InboxActionButtons actions={thread?.actions} onOpen={open} />
            {isReadOnly && <BroadcastReadOnlyNotice />}
            {problem && (
              <Text
                role="alert"
                style={[styles.problem, { color: problem === NOT_REFRESHED ? colors.textMuted : colors.danger }]}
              >
                {problem}
              </Text>
            )}
          </ScrollView>
          {canWrite && <ThreadComposer view={view} onFocus={scrollToEnd} onSend={() => void send()} />}
        </KeyboardFrame>
      )}
      <PhotoViewer uri={photo} closeLabel="Close attached photo" cachePolicy="none" onClose={() => setPhoto(null)} />
    </View>
  );
}

/** A message that is on its way holds the screen. */
function useStayUntilSent(view: InboxThread, canWrite: boolean): void {
  const isSending = useStore(view.state, (state) => state.isSending);
  const isHeld = useStore(view.state, ({ draft }) => canWrite && isUnsent(draft));
  usePreventRemove(isSending, () => {});
  useAskBeforeLeaving({ isUnsent: isHeld && !isSending, name: 'message', onDiscard: () => discardDraft(view) });
}

/** The newest message stays in view, unless the reader has gone back to older ones. */
function useStayAtEnd() {
  const ref = useRef<ScrollView>(null);
  const isAtEnd = useRef(true);
  const stay = () => {
    if (isAtEnd.current) ref.current?.scrollToEnd({ animated: false });
  };
  return {
    ref,
    scrollToEnd: () => {
      isAtEnd.current = true;
      requestAnimationFrame(() => ref.current?.scrollToEnd());
    },
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
      isAtEnd.current = contentOffset.y + layoutMeasurement.height > contentSize.height - NEAR_END;
    },
    scrollEventThrottle: 100,
    onContentSizeChange: stay,
    // The field below grows with its text, and the keyboard takes its place.
    onLayout: stay,
  };
}

function Unloaded({ problem, onRetry }: { problem: string | null; onRetry: () => void }) {
  if (problem) {
    return <LoadFailed title="Couldn't load this message" text={problem} isFollowed onRetry={onRetry} />;
  }
  return (
    <View role="progressbar" aria-label="Loading message" style={styles.content}>
      <Skeleton width="78%" height={96} radius={18} />
      <Skeleton width="60%" height={60} radius={18} style={styles.right} />
    </View>
  );
}

function SubjectCard({ view }: { view: InboxThread }) {
  const { colors } = useAppTheme();
  const subject = useStore(view.state, (state) => state.draft.subject);
  return (
    <Card>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        What do you need help with?
      </Text>
      <TextField
        label="Subject"
        placeholder="Short subject"
        value={subject}
        maxLength={120}
        returnKeyType="done"
        onChangeText={(typed) => changeDraft(view, { subject: typed })}
      />
    </Card>
  );
}

const ClosedNotice = () => {
  const { colors } = useAppTheme();
  return (
    <View style={styles.notice}>
      <Icon name="lock-closed-outline" size={16} color={colors.textMuted} />
      <Text style={[type.label, { color: colors.textMuted }]}>This thread is closed.</Text>
    </View>
  );
};

export function BroadcastReadOnlyNotice() {
  const { colors } = useAppTheme();
  return (
    <View accessible role="note" aria-label="This broadcast is read-only." style={styles.notice}>
      <Icon name="megaphone-outline" size={18} color={colors.textMuted} />
    </View>
  );
}

const NEAR_END = 80;

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, gap: space.md, paddingVertical: space.md, paddingHorizontal: GUTTER },
  right: { alignSelf: 'flex-end' },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    padding: space.md,
  },
  problem: { ...type.label, textAlign: 'center' },
});
