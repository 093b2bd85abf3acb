import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { useRoomBelow } from '../ui/useRoomBelow';

interface MatchActionsProps {
  endLabel: string;
  /** Null: it can't be done here. */
  onEnd: (() => void) | null;
  onReport: (() => void) | null;
  onBlock: () => void;
  /** What is on its way to the service; nothing else can begin meanwhile. */
  running: string | null;
}

/** The ways to part from somebody. */
export function MatchActions({ endLabel, onEnd, onReport, onBlock, running }: MatchActionsProps) {
  const { colors } = useAppTheme();
  const paddingBottom = useRoomBelow();
  const isBusy = running !== null;
  return (
    <View style={[styles.bar, { paddingBottom, borderTopColor: colors.border, backgroundColor: colors.background }]}>
      <Action
        icon="heart-dislike-outline"
        label={endLabel}
        color={colors.text}
        isRunning={running === 'end'}
        isBusy={isBusy}
        onPress={onEnd}
      />
      <Action icon="flag-outline" label="Report" color={colors.gold} isBusy={isBusy} onPress={onReport} />
      <Action
        icon="ban-outline"
        label="Block"
        color={colors.danger}
        isRunning={running === 'block'}
        isBusy={isBusy}
        onPress={onBlock}
      />
    </View>
  );
}

interface ActionProps {
  icon: IconName;
  label: string;
  color: string;
  isBusy: boolean;
  isRunning?: boolean;
  onPress: (() => void) | null;
}

function Action({ icon, label, color, isBusy, isRunning = false, onPress }: ActionProps) {
  const { colors } = useAppTheme();
  const isOff = isBusy || !onPress;
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={label}
      aria-disabled={isOff}
      aria-busy={isRunning}
      disabled={isOff}
      onPress={onPress}
      style={[styles.action, !onPress && styles.off]}
    >
      {isRunning ? <ActivityIndicator color={color} /> : <Icon name={icon} size={22} color={color} />}
      <Text numberOfLines={1} style={[type.caption, { color: colors.textSoft }]}>
        {label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', paddingTop: space.sm, paddingHorizontal: space.md, borderTopWidth: 1 },
  action: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 2, minHeight: control.height },
  off: { opacity: 0.4 },
});
