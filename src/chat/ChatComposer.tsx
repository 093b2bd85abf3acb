/*
 * Renders the writing area under a conversation and sends text, photos and stickers from it. Each
 * kind is handed to its send function without waiting for the result, and then the same finish
 * step clears the reply and tells the parent. The text lives twice, in React state for drawing and
 * in a draft object for reading and saving. On mount it asks for a stored draft and for a photo
 * left from an interrupted pick, and either may arrive later.
 */
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { Keyboard, type TextInput as NativeTextInput, StyleSheet, View } from 'react-native';
import { onLeavingApp } from '../device/leavingApp';
import type { PickedAsset } from '../device/photoLibraryTypes';
import { wsSendTyping } from '../services/webSocket';
import { haptic } from '../ui/haptic';
import { IconButton } from '../ui/IconButton';
import { MessageField } from '../ui/MessageField';
import { SendButton } from '../ui/SendButton';
import { useAppTheme } from '../ui/ThemeProvider';
import { space } from '../ui/tokens';
import { createChatDraft } from './chatDrafts';
import { pickChatPhoto, takeInterruptedChatPhoto } from './chatPhotoPicking';
import type { ChatPerson } from './chatRouteParams';
import { type Sending, sendPhoto, sendSticker, sendText } from './chatSending';
import type { DisplayMessage } from './conversation/chatTypes';
import { OpenersRail } from './OpenersRail';
import { loadOpeners, type Opener } from './openers';
import { PhotoPreview } from './PhotoPreview';
import { ReplyBar } from './ReplyBar';
import { StickerPanel } from './stickers/StickerPanel';
import type { StickerPlace } from './stickers/useStickerPlace';

interface ChatComposerProps {
  matchId: number;
  person: ChatPerson;
  inputRef: RefObject<NativeTextInput | null>;
  stickers: StickerPlace;
  /** Nobody has written yet. */
  isFirst: boolean;
  replyTo: DisplayMessage | null;
  /** Stands over the field, under what the member could begin with. */
  children: ReactNode;
  onCancelReply: () => void;
  onSent: () => void;
}

/**
 * Counts the raw field text, before sendWritten trims it.
 */
const LONGEST_TEXT = 2000;

/** Holds what is being written, so that a letter draws nothing but this. */
export function ChatComposer({
  matchId,
  person,
  inputRef,
  stickers,
  isFirst,
  replyTo,
  onCancelReply,
  onSent,
  children,
}: ChatComposerProps) {
  const { colors } = useAppTheme();
  const [text, setText] = useState('');
  // The opener last picked. It stays while its text is edited, so an altered opener still goes out
  // with its id.
  const [opener, setOpener] = useState<Opener | null>(null);
  const [photo, setPhoto] = useState<PickedAsset | null>(null);
  const openers = useOpeners(matchId, isFirst);
  const draft = useDraft(matchId, setText);
  useEffect(() => {
    // The answer may come after unmount or for an earlier match; the flag then drops it. An empty
    // answer leaves the current photo alone.
    let isWanted = true;
    void takeInterruptedChatPhoto(matchId).then((taken) => isWanted && taken && setPhoto(taken));
    return () => {
      isWanted = false;
    };
  }, [matchId]);

  // Typing, picking an opener and clearing after a send all pass through here, which keeps state
  // and draft equal. Blank text, even spaces alone, also forgets the opener, so the next message
  // isn't counted as that one.
  const change = (next: string) => {
    setText(next);
    draft.change(next);
    if (!next.trim()) setOpener(null);
  };
  // Only the member's own edits announce typing. An opener or the clearing after a send calls
  // change directly and announces nothing.
  const type = (next: string) => {
    change(next);
    if (person.userId) wsSendTyping(person.userId, matchId);
  };
  // Carries the reply of this render. It is handed over before finish clears the reply, so the
  // message keeps its link.
  const sending: Sending = { matchId, partner: person, replyTo };
  const finish = () => {
    onCancelReply();
    onSent();
  };

  const sendWritten = () => {
    // As the draft has it: a second press comes before the field is drawn empty.
    const body = draft.read().trim();
    if (!body) return;
    haptic.soft();
    // A picked opener counts even when edited. Otherwise the trimmed texts must be equal: " Hi
    // there " typed by hand matches the opener "Hi there", while "Hi there!" matches none and goes
    // without an id.
    const used = opener ?? openers.find((known) => known.text.trim() === body);
    void sendText(sending, body, used?.id);
    change('');
    // Saves the emptied draft at once instead of at the next keyboard hide, so sent text doesn't
    // return as a draft.
    draft.save();
    finish();
  };
  const sendPicked = (picked: PickedAsset) => {
    // Closes the preview, which shows as long as a photo is set. The photo itself travels on in
    // the argument.
    setPhoto(null);
    haptic.soft();
    void sendPhoto(sending, picked);
    finish();
  };
  const takeOpener = (picked: Opener) => {
    haptic.select();
    change(picked.text);
    // Must follow change, which clears the opener when the text is blank.
    setOpener(picked);
    inputRef.current?.focus();
  };

  const isEmpty = !text.trim();
  return (
    <View style={{ backgroundColor: colors.background }}>
      {isFirst && !text && openers.length > 0 && <OpenersRail openers={openers} onPick={takeOpener} />}
      {children}
      {replyTo && <ReplyBar message={replyTo} name={person.name} onCancel={onCancelReply} />}
      <View style={styles.row}>
        <IconButton
          name="image-outline"
          accessibilityLabel="Send a photo"
          variant="plain"
          iconSize={24}
          color={colors.accent}
          onPress={() => void pickChatPhoto(matchId).then((picked) => picked && setPhoto(picked))}
        />
        <MessageField
          ref={inputRef}
          label="Message"
          placeholder="Write a message..."
          value={text}
          onChangeText={type}
          onFocus={stickers.onInputFocus}
          maxLength={LONGEST_TEXT}
          right={
            stickers.isOffered && (
              <IconButton
                name={stickers.isOpen ? 'chatbox-outline' : 'happy-outline'}
                accessibilityLabel={stickers.isOpen ? 'Show the keyboard' : 'Stickers'}
                variant="plain"
                iconSize={22}
                color={stickers.isOpen ? colors.accent : colors.textMuted}
                onPress={() => {
                  haptic.select();
                  stickers.toggle();
                }}
              />
            )
          }
        />
        <SendButton accessibilityLabel="Send" disabled={isEmpty} onPress={sendWritten} />
      </View>
      {stickers.isOpen && (
        <View style={{ height: stickers.height }}>
          <StickerPanel
            onPick={(sticker) => {
              // Text already in the field stays, and so does its draft; only the reply is cleared.
              void sendSticker(sending, sticker);
              finish();
            }}
          />
        </View>
      )}
      <PhotoPreview photo={photo} onSend={sendPicked} onClose={() => setPhoto(null)} />
    </View>
  );
}

/**
 * Loads openers only while nobody has written. When isFirst turns false, a late answer is dropped,
 * but a list already loaded stays and can still be matched by sendWritten.
 */
function useOpeners(matchId: number, isFirst: boolean): readonly Opener[] {
  const [openers, setOpeners] = useState<readonly Opener[]>([]);
  useEffect(() => {
    let isWanted = isFirst;
    if (isFirst) void loadOpeners(matchId).then((loaded) => isWanted && setOpeners(loaded));
    return () => {
      isWanted = false;
    };
  }, [matchId, isFirst]);
  return openers;
}

function useDraft(matchId: number, onLoaded: (text: string) => void) {
  // Made once per mount, so a new matchId alone would keep the old draft. ChatScreen keys the open
  // chat by match, which remounts this.
  const [draft] = useState(() => createChatDraft(matchId));
  // Calls the newest onLoaded without making it a dependency, so the effect below doesn't load and
  // subscribe again on each render.
  const show = useEffectEvent(onLoaded);
  useEffect(() => {
    let isWanted = true;
    void draft.load().then((text) => isWanted && show(text));
    // The method is passed bare, here and below, so it has to work without its object as "this".
    const hidden = Keyboard.addListener('keyboardDidHide', draft.save);
    const stopLeaving = onLeavingApp(draft.save);
    return () => {
      isWanted = false;
      hidden.remove();
      stopLeaving();
      // Last chance to save: from here on neither listener is there to do it.
      draft.save();
    };
  }, [draft]);
  return draft;
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.xs,
    paddingRight: space.md,
    paddingBottom: space.md,
    paddingLeft: space.xs,
  },
});
