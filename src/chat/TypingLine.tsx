import { StyleSheet, View } from 'react-native';
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated';
import { useStore } from 'zustand';
import { Avatar } from '../ui/Avatar';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import type { ChatPerson } from './chatRouteParams';
import type { OpenConversation } from './conversation/conversation';

interface TypingLineProps {
  person: ChatPerson;
  conversation: OpenConversation;
}

/** Its place is always there, so that the messages don't move when they begin to write. */
export function TypingLine({ person, conversation }: TypingLineProps) {
  const { colors } = useAppTheme();
  const isTyping = useStore(conversation.view, (view) => view.isTyping);
  return (
    <View style={styles.place}>
      {isTyping && (
        <Animated.View entering={FadeIn.duration(160)} exiting={FadeOut.duration(160)} style={styles.line}>
          <Avatar uri={person.photoUrl} size={20} />
          <Text role="status" numberOfLines={1} style={[styles.text, { color: colors.textMuted }]}>
            {`${person.name} is typing...`}
          </Text>
        </Animated.View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  place: { height: 24, justifyContent: 'center', paddingHorizontal: space.lg },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  text: { ...type.label, flexShrink: 1 },
});
