/*
 * Draws the bar above a conversation: the way back, the person's photo, name and badge as a single
 * button to their profile, and a button for asking them on a date. It holds no state, and
 * ChatScreen supplies the person and the actions.
 */
import { StyleSheet } from 'react-native';
import { Avatar } from '../ui/Avatar';
import { ConversationBar, ConversationTitle } from '../ui/ConversationBar';
import { IconButton } from '../ui/IconButton';
import { InlineVerifiedBadge } from '../ui/InlineVerifiedBadge';
import { PressableScale } from '../ui/PressableScale';
import { space } from '../ui/tokens';
import type { ChatPerson } from './chatRouteParams';

interface ChatHeaderProps {
  person: ChatPerson;
  onBack: () => void;
  onOpenProfile: () => void;
  /** Missing while they can't be asked on a date. */
  onAskOnDate?: () => void;
}

/**
 * An undefined onAskOnDate leaves the right side empty. ChatScreen passes it only once an
 * invitation is known to be possible.
 */
export const ChatHeader = ({ person, onBack, onOpenProfile, onAskOnDate }: ChatHeaderProps) => (
  <ConversationBar
    onBack={onBack}
    right={
      onAskOnDate && (
        <IconButton name="calendar-outline" accessibilityLabel="Ask on a date" variant="plain" onPress={onAskOnDate} />
      )
    }
  >
    <PressableScale
      role="button"
      aria-label={`${person.name}, open profile`}
      onPress={onOpenProfile}
      style={styles.person}
    >
      <Avatar uri={person.photoUrl} size={40} />
      <ConversationTitle>{person.name}</ConversationTitle>
      {person.isVerified && <InlineVerifiedBadge compact style={styles.badge} />}
    </PressableScale>
  </ConversationBar>
);

/**
 * A minimum height of 52 leaves 6 above and below the centred avatar of 40.
 */
const styles = StyleSheet.create({
  person: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: 52 },
  badge: { alignSelf: 'center' },
});
