import { StyleSheet, View } from 'react-native';
import { hideExploreOnIos } from '../services/buildFlags';
import { Button } from '../ui/Button';
import { space } from '../ui/tokens';
import { type ResolvedAppDestination, usableInboxActions } from './appDestination';

interface InboxActionButtonsProps {
  /** The message's actions as the service sent them. */
  actions: unknown;
  onOpen: (destination: ResolvedAppDestination) => void;
}

/** The buttons of a message that lead to other places in the app. */
export function InboxActionButtons({ actions, onOpen }: InboxActionButtonsProps) {
  const usable = usableInboxActions(actions, { exploreHidden: hideExploreOnIos() });
  if (usable.length === 0) return null;
  return (
    <View style={styles.buttons}>
      {usable.map(({ label, style, destination }) => (
        <Button key={label} label={label} variant={style} onPress={() => onOpen(destination)} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ buttons: { gap: space.sm, marginTop: space.sm } });
