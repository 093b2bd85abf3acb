import { StyleSheet, View } from 'react-native';
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated';
import { useStore } from 'zustand';
import { Avatar } from '../ui/Avatar';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import type { ChatPerson } from './chatRouteParams';
import type { OpenConversation } from './conversation/conversation';

interface TypingLineProps {
  person: ChatPerson;
  conversation: OpenConversation;
}

/** The end of the messages keeps so much free for it. */
export const TYPING_HEIGHT = 24;

/** Lies over the messages, which don't move when the other one begins to write. */
export function TypingLine({ person, conversation }: TypingLineProps) {
  const { colors } = useAppTheme();
  const isTyping = useStore(conversation.state, (state) => state.isTyping);
  return (
    <View style={styles.place}>
      {isTyping && (
        <Animated.View
          entering={FadeIn.duration(160)}
          exiting={FadeOut.duration(160)}
          style={[styles.line, { backgroundColor: colors.background }]}
        >
          <Avatar uri={person.photoUrl} size={20} />
          <Text
            role="status"
            numberOfLines={1}
            ellipsizeMode="middle"
            style={[styles.text, { color: colors.textMuted }]}
          >
            {`${person.name} is typing...`}
          </Text>
        </Animated.View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  place: {
    height: 0,
    justifyContent: 'flex-end',
    alignItems: 'flex-start',
    paddingHorizontal: space.sm,
    pointerEvents: 'none',
  },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    maxWidth: '100%',
    height: TYPING_HEIGHT,
    paddingHorizontal: space.sm,
    borderRadius: radius.pill,
  },
  text: { ...type.label, flexShrink: 1 },
});
