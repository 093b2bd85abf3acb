import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { shareText } from '../../device/share';
import type { DateSlot } from '../../services/api/dateRecords';
import { cancelDateSlot, shareDateSlotPhone } from '../../services/api/datesApi';
import { BottomSheet } from '../../ui/BottomSheet';
import { Icon } from '../../ui/Icon';
import { Row } from '../../ui/Row';
import { SectionLabel } from '../../ui/SectionLabel';
import { SheetOption } from '../../ui/SheetOption';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { nameOn, whereText } from '../dateRules';
import { DateActionButton } from './DateActionButton';
import { actOnDate, type DatePage } from './datePage';

const OWN_PHONE = 'Your number';

interface DateMoreProps {
  page: DatePage;
  date: DateSlot;
}

/** What else can be done about a date that lies ahead. */
export function DateMore({ page, date }: DateMoreProps) {
  const { state } = page;
  const { isMoreOpen, busy } = useStore(state);
  // What is typed outlives the sheet.
  const [phone, setPhone] = useState('');
  const tellFriend = () => {
    const where = whereText(date.place) || date.city;
    shareText(`I'm meeting ${nameOn(date)} from Livoza. ${date.slot_label} at ${where}.`);
  };
  return (
    <>
      <Row
        icon="ellipsis-horizontal"
        title="More"
        subtitle="Your number, tell a friend, cancel"
        onPress={() => state.setState({ isMoreOpen: true })}
      />
      <BottomSheet visible={isMoreOpen} title="More" onClose={() => state.setState({ isMoreOpen: false })}>
        <OwnPhone page={page} date={date} phone={phone} onPhone={setPhone} />
        <View>
          <SheetOption icon="share-outline" label="Tell a friend where you'll be" onPress={tellFriend} />
          <SheetOption
            icon="close"
            tone="danger"
            label="Cancel date"
            disabled={busy !== null}
            onPress={() => askToCancel(page, date)}
          />
        </View>
      </BottomSheet>
    </>
  );
}

interface OwnPhoneProps extends DateMoreProps {
  phone: string;
  onPhone: (phone: string) => void;
}

function OwnPhone({ page, date, phone, onPhone }: OwnPhoneProps) {
  const { colors } = useAppTheme();
  const name = nameOn(date);
  return (
    <View style={styles.phone}>
      <SectionLabel style={styles.label}>{OWN_PHONE}</SectionLabel>
      {date.my_phone ? (
        <View style={styles.shared}>
          <Icon name="checkmark-circle" size={20} color={colors.success} />
          <Text style={[styles.sharedText, { color: colors.text }]}>{`${name} can see ${date.my_phone}`}</Text>
          <DateActionButton
            page={page}
            label="Stop"
            variant="ghost"
            compact
            action={(id, owner) => shareDateSlotPhone(id, null, owner)}
          />
        </View>
      ) : (
        <>
          <TextField
            label={OWN_PHONE}
            placeholder={OWN_PHONE}
            keyboardType="phone-pad"
            autoComplete="tel"
            returnKeyType="done"
            value={phone}
            onChangeText={onPhone}
          />
          <DateActionButton
            page={page}
            label={`Share with ${name}`}
            disabled={!phone.trim()}
            action={(id, owner) => shareDateSlotPhone(id, phone.trim(), owner)}
          />
        </>
      )}
    </View>
  );
}

function askToCancel(page: DatePage, date: DateSlot): void {
  showAlert({
    title: 'Cancel your date?',
    message: date.cancel_is_free
      ? `We'll let ${nameOn(date)} know.`
      : 'Cancelling this late counts as a missed date. Dates pause for 30 days.',
    buttons: [
      { text: 'Keep it', style: 'cancel' },
      {
        text: 'Cancel date',
        style: 'destructive',
        onPress: () => void actOnDate(page, 'Cancel date', cancelDateSlot),
      },
    ],
  });
}

const styles = StyleSheet.create({
  phone: { gap: space.sm },
  label: { marginTop: 0, marginBottom: 0 },
  shared: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  sharedText: { ...type.body, flex: 1 },
});
