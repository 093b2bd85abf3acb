/*
 * Draws the group chat of one event: a bar with its title and head count, the messages or a page
 * in their place, and the field to write in. The event id from the route is read as a number
 * first, and without one only the way back is offered. One view is opened per event and account,
 * and the parts below read its store, so they share messages, draft and problems without handing
 * them around. Following runs while the screen has focus; typing and sending go to the view and
 * come back as changes of its store.
 */
import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { toFiniteNumber } from '../../services/finiteNumber';
import { ConversationBar, ConversationTitle } from '../../ui/ConversationBar';
import { EmptyState } from '../../ui/EmptyState';
import { haptic } from '../../ui/haptic';
import { KeyboardFrame } from '../../ui/KeyboardFrame';
import { LoadFailed } from '../../ui/LoadFailed';
import { LoadingSpinner } from '../../ui/LoadingSpinner';
import { MessageField } from '../../ui/MessageField';
import { SendButton } from '../../ui/SendButton';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { MeetMessageList } from './MeetMessageList';
import {
  changeMeetDraft,
  followMeetChat,
  loadMeetChat,
  type MeetChat,
  NOT_CONFIRMED,
  openMeetChat,
  sendMeetDraft,
} from './meetChat';

type ChatParams = { eventId: number | string; title?: string };

/** Everybody with a confirmed place at an event talks here. */
export function MeetChatScreen({ accountKey }: { accountKey: string }) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<{ MeetChat: ChatParams }>>();
  // Zero ends at the unavailable page just like no number at all, because the check below only
  // asks for a truthy id.
  const eventId = toFiniteNumber(params.eventId);
  // The key joins event and account, as in "12 rudo", so a change of either mounts a new
  // OpenMeetChat. Without it the component would keep the view of the former chat, which it takes
  // only once.
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      {eventId ? (
        <OpenMeetChat
          key={`${eventId} ${accountKey}`}
          eventId={eventId}
          accountKey={accountKey}
          title={params.title}
          onBack={navigation.goBack}
        />
      ) : (
        <EmptyState
          icon="chatbubbles-outline"
          title="This group chat is unavailable."
          action={{ label: 'Go back', onPress: navigation.goBack }}
        />
      )}
    </View>
  );
}

interface OpenMeetChatProps {
  eventId: number;
  accountKey: string;
  title: string | undefined;
  onBack: () => void;
}

function OpenMeetChat({ eventId, accountKey, title, onBack }: OpenMeetChatProps) {
  // The initialiser runs on the first render only, so every later render works on the same view.
  const [view] = useState(() => openMeetChat(eventId, accountKey));
  const chat = useStore(view.state, (state) => state.chat);
  // Unsent messages count too: with no history and one failed message the list is drawn, and the
  // message can be tried again there. The selector gives a boolean, so this component is not drawn
  // again for each new message.
  const hasMessages = useStore(view.state, ({ history, unsent }) => history.messages.length + unsent.length > 0);
  // The callback has to stay the same between renders, or following would stop and start again
  // with each of them. What followMeetChat returns is the clean-up, run when the screen loses
  // focus or goes away.
  useFocusEffect(useCallback(() => followMeetChat(view), [view]));
  // An empty title falls through as well as a missing one: first the loaded title, then the one
  // from the route, then the fixed words.
  return (
    <>
      <Header title={chat?.title || title || 'Group chat'} people={chat?.participantCount ?? 0} onBack={onBack} />
      <KeyboardFrame>
        <View style={styles.screen}>{hasMessages ? <MeetMessageList view={view} /> : <NoMessages view={view} />}</View>
        <Composer view={view} />
      </KeyboardFrame>
    </>
  );
}

function Header({ title, people, onBack }: { title: string; people: number; onBack: () => void }) {
  const { colors } = useAppTheme();
  return (
    <ConversationBar onBack={onBack}>
      <View style={styles.titles}>
        <ConversationTitle role="heading">{title}</ConversationTitle>
        <Text style={[type.caption, { color: colors.textMuted }]}>
          {people > 0 ? `Group chat · ${people} ${people === 1 ? 'person' : 'people'}` : 'Group chat'}
        </Text>
      </View>
    </ConversationBar>
  );
}

function NoMessages({ view }: { view: MeetChat }) {
  const { colors } = useAppTheme();
  // The order of the checks below matters: a new attempt shows the spinner even if an earlier
  // problem is still in the state, and a problem is told before a missing chat is taken to mean
  // that there is no place.
  const { chat, isOpening, problem } = useStore(view.state);
  if (isOpening) {
    return (
      <View role="progressbar" aria-label="Opening the group chat" style={styles.opening}>
        <LoadingSpinner color={colors.accent} />
      </View>
    );
  }
  if (problem) {
    return <LoadFailed title="The group chat didn't open" text={problem} onRetry={() => void loadMeetChat(view)} />;
  }
  // An open chat in which nobody has written leaves the space blank; only a missing one is
  // explained.
  return chat ? null : <EmptyState icon="ticket-outline" title="Not open yet" text={NOT_CONFIRMED} />;
}

const LONGEST_TEXT = 2000;

/** A letter draws nothing but this. */
function Composer({ view }: { view: MeetChat }) {
  const { colors } = useAppTheme();
  const draft = useStore(view.state, (state) => state.draft);
  const isOpen = useStore(view.state, ({ chat }) => chat !== null);
  // Until the chat is open the draft can be seen but neither changed nor sent. A draft of nothing
  // but spaces keeps the button off too.
  return (
    <View style={[styles.composer, { backgroundColor: colors.background }]}>
      <MessageField
        label="Message the group"
        placeholder={isOpen ? 'Message the group' : "The chat isn't open yet"}
        editable={isOpen}
        value={draft}
        onChangeText={(typed) => changeMeetDraft(view, typed)}
        maxLength={LONGEST_TEXT}
      />
      <SendButton
        accessibilityLabel="Send"
        disabled={!isOpen || !draft.trim()}
        onPress={() => {
          haptic.soft();
          // No text is passed along: the view sends the draft that its own store holds.
          sendMeetDraft(view);
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  titles: { flex: 1 },
  opening: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  composer: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    paddingTop: space.xs,
    paddingHorizontal: space.md,
    paddingBottom: space.md,
  },
});
