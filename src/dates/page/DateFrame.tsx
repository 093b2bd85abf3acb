import type { ComponentProps, ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { DateSlot } from '../../services/api/dateRecords';
import { GUTTER, space } from '../../ui/tokens';
import { useRoomBelow } from '../../ui/useRoomBelow';
import { useViewHeight } from '../useViewHeight';
import { DatePhotos } from './DatePhotos';

interface DateFrameProps extends Pick<ComponentProps<typeof ScrollView>, 'refreshControl'> {
  date: DateSlot;
  children: ReactNode;
  /** Nobody has to see it at once. */
  more?: ReactNode;
  action?: ReactNode;
}

/** A date's photos above what it tells and asks. They give way to that: nobody has to scroll for an answer. */
export function DateFrame({ date, children, more, action, refreshControl }: DateFrameProps) {
  const roomBelow = useRoomBelow();
  const paddingBottom = action ? space.sm : roomBelow;
  const frame = useViewHeight();
  const rest = useViewHeight();
  const taken = styles.content.paddingTop + styles.content.gap + paddingBottom;
  return (
    <>
      <View {...frame.props} style={styles.frame}>
        <ScrollView
          refreshControl={refreshControl}
          showsVerticalScrollIndicator={false}
          // Holds for a sheet in `more`, too: the first tap on its buttons would only close the keyboard.
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[styles.content, { paddingBottom }]}
        >
          {frame.height !== null && rest.height !== null && (
            <DatePhotos date={date} room={frame.height - rest.height - taken} />
          )}
          <View {...rest.props} style={styles.rest}>
            {children}
          </View>
          {more}
        </ScrollView>
      </View>
      {action && <View style={[styles.action, { paddingBottom: roomBelow }]}>{action}</View>}
    </>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1 },
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
  rest: { gap: space.lg },
  action: { gap: space.xs, paddingTop: space.sm, paddingHorizontal: GUTTER },
});
