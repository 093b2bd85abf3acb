import { StyleSheet, View } from 'react-native';
import { Button } from '../../ui/Button';
import { MessageLine } from '../../ui/MessageLine';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { CheckoutState } from './checkoutContext';
import { AdmissionNote } from './PaymentMethods';

interface PaymentDetailsProps {
  state: CheckoutState;
  onChangeMethod: () => void;
  onTypePhone: (text: string) => void;
  onPay: () => void;
}

const PHONE_LABEL = 'Phone number';
const SHORTEST_PHONE = 9;
/** The length of a number with the country's code and spaces between the groups, as phones copy it. */
const LONGEST_PHONE = 20;

export function PaymentDetails({ state, onChangeMethod, onTypePhone, onPay }: PaymentDetailsProps) {
  const { colors } = useAppTheme();
  const { method, phoneText, message } = state;
  const isWeb = method === 'web';
  const isReady = isWeb || phoneText.trim().length >= SHORTEST_PHONE;
  return (
    <View style={styles.details}>
      <View style={styles.heading}>
        <Text role="heading" style={[type.subheading, styles.title, { color: colors.text }]}>
          {isWeb ? 'Other' : 'EcoCash'}
        </Text>
        <Button
          label="Change method"
          icon="chevron-back"
          variant="ghost"
          compact
          style={styles.change}
          onPress={onChangeMethod}
        />
      </View>
      {!isWeb && (
        <View style={styles.phone}>
          <Text aria-hidden style={[type.labelStrong, { color: colors.textMuted }]}>
            {PHONE_LABEL}
          </Text>
          <TextField
            label={PHONE_LABEL}
            placeholder="0771234567"
            value={phoneText}
            onChangeText={onTypePhone}
            onSubmit={isReady ? onPay : undefined}
            inputMode="tel"
            autoComplete="tel"
            maxLength={LONGEST_PHONE}
            autoFocus
          />
        </View>
      )}
      {message === '' ? (
        <Text style={[type.label, { color: colors.textMuted }]}>
          {isWeb ? 'Pay by card or bank through Paynow.' : "We'll send a USSD prompt."}
        </Text>
      ) : (
        <MessageLine text={message} onOutdated={() => onTypePhone(phoneText)} />
      )}
      <Button label={isWeb ? 'Continue' : 'Send USSD prompt'} disabled={!isReady} onPress={onPay} />
      <AdmissionNote />
    </View>
  );
}

const styles = StyleSheet.create({
  details: { gap: space.md },
  heading: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1 },
  change: { paddingHorizontal: 0 },
  phone: { gap: space.sm },
});
