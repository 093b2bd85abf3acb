/*
 * Shows one conversation from its route parameters: header, messages, notices and the composer, or
 * a closing line once the chat has ended. ChatScreen checks the match id and keys OpenChat by it,
 * so another match mounts afresh. OpenChat creates the conversation object once and shares it with
 * its children, while the hooks below tie it to mounting, focus and the app lock. Held messages
 * and the ended flag come from the shared conversations store; loading and problems come from the
 * conversation's own state.
 */
import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { isRealConversation, noteHappyMoment } from '../prompts/happyMoments';
import { fetchDateInviteOptions } from '../services/api/datesApi';
import { toFiniteNumber } from '../services/finiteNumber';
import { EmptyState } from '../ui/EmptyState';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { KeyboardFrame } from '../ui/KeyboardFrame';
import { LoadFailed } from '../ui/LoadFailed';
import { PhotoViewer } from '../ui/PhotoViewer';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useCloseScreen } from '../ui/useCloseScreen';
import { ChatComposer } from './ChatComposer';
import { ChatHeader } from './ChatHeader';
import { ChatNotice } from './ChatNotice';
import { type ChatRouteParams, NAMELESS } from './chatRouteParams';
import type { DisplayMessage } from './conversation/chatTypes';
import { createConversation, type OpenConversation } from './conversation/conversation';
import { CONVERSATION_ENDED_MESSAGE } from './conversation/conversationEnded';
import { conversations, getHeldMessages, isChatEnded } from './conversation/conversations';
import { renderKeyForMessage } from './conversation/messageRules';
import { DailyIntroBanner } from './DailyIntroBanner';
import { MessageList } from './messages/MessageList';
import { MessageOptions } from './messages/MessageOptions';
import { readOutMessages } from './readOutMessages';
import { useStickerPlace } from './stickers/useStickerPlace';
import { TypingLine } from './TypingLine';
import { useChatPerson, usePersonNews } from './useChatPerson';
import { useDailyIntro } from './useDailyIntro';

interface ChatScreenProps {
  /** The app's lock lies over it: nobody reads. */
  isLocked: boolean;
}

/**
 * Shared, so a route without parameters yields the same object on each render.
 */
const NO_PARAMS: ChatRouteParams = {};

/** The conversation with a match. */
export function ChatScreen({ isLocked }: ChatScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const close = useCloseScreen('Matches');
  const { params = NO_PARAMS } = useRoute<RouteProp<{ Chat: ChatRouteParams | undefined }>>();
  // An id of 0 is treated like a missing one, since the check below tests for truth.
  const matchId = toFiniteNumber(params.matchId);
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      {matchId ? (
        <OpenChat key={matchId} matchId={matchId} params={params} close={close} isLocked={isLocked} />
      ) : (
        <EmptyState
          icon="chatbubble-outline"
          title="This conversation is unavailable."
          action={{ label: 'Go back', onPress: close }}
        />
      )}
    </View>
  );
}

interface OpenChatProps extends ChatScreenProps {
  matchId: number;
  params: ChatRouteParams;
  close: () => void;
}

/**
 * Relies on matchId staying the same for its whole life, which the key in ChatScreen ensures.
 * State created once here, such as the conversation, would otherwise belong to the previous match.
 */
function OpenChat({ matchId, params, close, isLocked }: OpenChatProps) {
  const navigation = useNavigation();
  const person = useChatPerson(matchId, params);
  // Takes the person as known at the first render. usePersonNews below gets both the person and
  // the conversation on later renders.
  const [conversation] = useState(() => createConversation(matchId, person));
  usePersonNews(matchId, params, person, conversation);
  const noteSent = useOpenConversation(matchId, person.name, params, conversation, isLocked);
  const canInvite = useDateInvite(person.userId);
  const daily = useDailyIntro(matchId, person, params, close);
  const inputRef = useRef<TextInput>(null);
  const [optionsOf, setOptionsOf] = useState<DisplayMessage | null>(null);
  const [replyTo, setReplyTo] = useMessage(matchId);
  const [photo, setPhoto] = useState<string | null>(null);
  // This selector and the others on the store ignore its state and ask a helper instead. The
  // subscription is still needed: it is what makes them run again.
  const isEnded = useStore(conversations, () => isChatEnded(matchId));
  const stickers = useStickerPlace(inputRef, !isEnded);
  // No list at all and an empty list both count as empty.
  const isEmpty = useStore(conversations, () => !getHeldMessages(matchId)?.length);
  const hasLoaded = useStore(conversation.state, (state) => state.hasLoaded);
  // True when the first load failed and nothing is held. Then the large retry view fills the list
  // and the pill is left out. With 12 messages held, the same failure shows them and leaves the
  // problem to ChatNotice.
  const isMissing = useStore(conversation.state, (state) => !state.hasLoaded && state.problem !== null) && isEmpty;

  // Does nothing until the user id is known. The source and the daily values from the route travel
  // on, so the profile opens with the same context.
  const openProfile = () => {
    const { userId, name } = person;
    if (!userId) return;
    const { source, dailyCanReject } = params;
    const dailyIntroductionId = toFiniteNumber(params.dailyIntroductionId);
    navigation.navigate('MatchProfile', { userId, matchId, name, source, dailyIntroductionId, dailyCanReject });
  };
  const askOnDate = () => {
    if (person.userId) navigation.navigate('DatePlan', { mode: 'invite', userId: person.userId });
  };
  const openOptions = (message: DisplayMessage) => {
    haptic.tap();
    setOptionsOf(message);
  };
  // Choosing the message and focusing the field belong together: the member can write the answer
  // at once.
  const reply = (message: DisplayMessage) => {
    setReplyTo(message);
    inputRef.current?.focus();
  };

  return (
    <>
      <ChatHeader
        person={person}
        onBack={close}
        onOpenProfile={openProfile}
        onAskOnDate={canInvite ? askOnDate : undefined}
      />
      {daily.isOffered && !isEnded && (
        <DailyIntroBanner
          name={person.name}
          isDeclining={daily.isDeclining}
          onDecline={daily.askToDecline}
          onReply={() => inputRef.current?.focus()}
        />
      )}
      <KeyboardFrame panelHeight={stickers.isOpen ? stickers.height : 0}>
        <View style={styles.messages}>
          <MessageList
            matchId={matchId}
            person={person}
            conversation={conversation}
            openOptions={openOptions}
            openPhoto={setPhoto}
            empty={
              isMissing && !isEnded ? (
                <MissingMessages conversation={conversation} />
              ) : (
                (hasLoaded || isEnded) && <NoMessages name={person.name} isEnded={isEnded} />
              )
            }
          />
          {!isEnded && !isMissing && <ChatNotice matchId={matchId} conversation={conversation} />}
        </View>
        {isEnded ? (
          <EndedNotice />
        ) : (
          <ChatComposer
            matchId={matchId}
            person={person}
            inputRef={inputRef}
            stickers={stickers}
            isFirst={isEmpty && hasLoaded}
            replyTo={replyTo}
            onCancelReply={() => setReplyTo(null)}
            onSent={() => {
              // Runs after text, photos and stickers alike, since each of them ends in the
              // composer's finish step.
              noteSent();
              daily.endOffer();
            }}
          >
            <TypingLine person={person} conversation={conversation} />
          </ChatComposer>
        )}
      </KeyboardFrame>
      <MessageOptions matchId={matchId} message={optionsOf} onReply={reply} onClose={() => setOptionsOf(null)} />
      <PhotoViewer uri={photo} onClose={() => setPhoto(null)} />
    </>
  );
}

/** The message that the member answers: as the conversation holds it now, null when it has gone. */
function useMessage(matchId: number) {
  // Keeps only the render key and looks the message up when the store changes. An updated message
  // thus replaces the old copy in the reply bar, and a removed one makes the bar go away.
  const [key, setKey] = useState<string | null>(null);
  const message = useStore(conversations, () =>
    key === null ? null : (getHeldMessages(matchId)?.find((held) => renderKeyForMessage(held) === key) ?? null),
  );
  const choose = (chosen: DisplayMessage | null) => setKey(chosen && renderKeyForMessage(chosen));
  return [message, choose] as const;
}

/** Ties the conversation to the life of the screen. Gives what tells it that the member has written during this visit. */
function useOpenConversation(
  matchId: number,
  name: string,
  params: ChatRouteParams,
  conversation: OpenConversation,
  isLocked: boolean,
) {
  // A ref, because noting a send needs no drawing and the cleanup of a visit must read the latest
  // value.
  const sent = useRef(false);
  // Whatever open returns serves as the cleanup when the screen unmounts.
  useEffect(() => conversation.open(), [conversation]);
  const { freshnessSource, freshnessToken, expectedMessageId } = params;
  // Only a chat opened from a notification, and with a token, announces a message. As the token is
  // a dependency, a new one triggers the wait again even for the same message id.
  const announced = freshnessSource === 'notification_open' ? freshnessToken : null;
  useEffect(() => {
    // A missing, unusable or zero id becomes null, and the conversation is still told to wait.
    if (announced) conversation.awaitMessage(toFiniteNumber(expectedMessageId) || null);
  }, [announced, expectedMessageId, conversation]);
  // A visit lasts while the screen is focused and unlocked. When isLocked changes, this callback
  // changes too, so locking ends the visit through the cleanup and unlocking starts a new one.
  const visit = useCallback(() => {
    if (isLocked) return undefined;
    const leave = conversation.focus();
    return () => {
      leave();
      // Judges the messages held at the moment of leaving, not those at the start. Reading alone
      // never counts: something must have been sent during this visit.
      if (sent.current && isRealConversation(getHeldMessages(matchId) ?? [])) noteHappyMoment('conversation');
      // Each visit starts from false, so one message can't count again at the end of the next
      // visit.
      sent.current = false;
    };
  }, [conversation, matchId, isLocked]);
  useFocusEffect(visit);
  // Kept apart from visit because it also depends on the name. A changed name restarts the reading
  // out without ending the visit.
  const readOut = useCallback(
    () => (isLocked ? undefined : readOutMessages(matchId, name, conversation)),
    [conversation, matchId, name, isLocked],
  );
  useFocusEffect(readOut);
  return () => {
    sent.current = true;
  };
}

/**
 * Asks again each time the screen gains focus and keeps the last answer until the new one arrives.
 * Options of null mean that no invitation is possible, and an answer that comes after blur or for
 * another user is dropped.
 */
function useDateInvite(userId: number | null | undefined): boolean {
  const [isPossible, setPossible] = useState(false);
  const ask = useCallback(() => {
    let isWanted = Boolean(userId);
    if (userId) void fetchDateInviteOptions(userId, '').then((options) => isWanted && setPossible(options !== null));
    return () => {
      isWanted = false;
    };
  }, [userId]);
  useFocusEffect(ask);
  return isPossible;
}

/**
 * The hook inside the prop runs unconditionally on each render, so the order of hooks holds.
 */
const MissingMessages = ({ conversation }: { conversation: OpenConversation }) => (
  <LoadFailed
    title="Messages didn’t load"
    text="Your conversation has not been deleted. Check your connection and try again."
    isRetrying={useStore(conversation.state, ({ isAsking }) => isAsking)}
    isFollowed
    onRetry={conversation.tryAgain}
  />
);

/**
 * NAMELESS stands in for an unknown name, so the greeting leaves it out and reads just "Say hi".
 */
const NoMessages = ({ name, isEnded }: { name: string; isEnded: boolean }) =>
  isEnded ? (
    <EmptyState
      icon="chatbubble-outline"
      title={CONVERSATION_ENDED_MESSAGE}
      text="You're no longer matched, so messages can't be sent here."
    />
  ) : (
    <EmptyState
      icon="chatbubble-outline"
      title={name === NAMELESS ? 'Say hi' : `Say hi to ${name}`}
      text="Be genuine — first impressions matter"
    />
  );

/**
 * Takes the composer's place. The composer unmounts as a result, which saves its draft one last
 * time.
 */
function EndedNotice() {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.ended, { borderColor: colors.border }]}>
      <Icon name="lock-closed-outline" size={16} color={colors.textMuted} />
      <Text style={[type.label, { color: colors.textMuted }]}>{CONVERSATION_ENDED_MESSAGE}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  messages: { flex: 1 },
  ended: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingVertical: space.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
});
