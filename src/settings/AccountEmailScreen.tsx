import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { CodeField } from '../auth/CodeField';
import { CODE_LENGTH } from '../auth/emailVerificationRules';
import { Button } from '../ui/Button';
import { FormScreen } from '../ui/FormScreen';
import { Icon } from '../ui/Icon';
import { Labelled } from '../ui/Labelled';
import { MessageLine } from '../ui/MessageLine';
import { RowGroup } from '../ui/RowGroup';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useGoBack } from '../ui/wayBack';
import {
  type AccountEmail,
  type AccountEmailHandlers,
  followAddress,
  forgetMessage,
  openAccountEmail,
  sendAccountCode,
  typeCode,
  typeEmail,
  verifyAccountEmail,
} from './accountEmail';
import { describeAddress, useAccountAuth } from './useAccountAuth';

export interface AccountEmailScreenProps extends AccountEmailHandlers {
  accountEmail: string | null;
}

export function AccountEmailScreen({ accountEmail, ...handlers }: AccountEmailScreenProps) {
  const { colors } = useAppTheme();
  const goBack = useGoBack();
  const auth = useAccountAuth();
  const known = (auth?.email || accountEmail || '').trim();
  const [account] = useState(() => openAccountEmail(known, handlers));
  useEffect(() => followAddress(account, known), [account, known]);
  const { address } = useStore(account.state);
  const isVerified = auth?.email_verified === true;
  return (
    <FormScreen title={address ? 'Verify email' : 'Add email'} onBack={goBack}>
      <RowGroup
        rows={[
          {
            icon: 'mail-outline',
            title: 'Email address',
            subtitle: describeAddress(address, isVerified),
            right: isVerified && <Icon name="checkmark-circle" size={22} color={colors.success} />,
          },
        ]}
      />
      {isVerified ? <Button label="Back to Account" onPress={goBack} /> : <VerifyForm account={account} />}
    </FormScreen>
  );
}

function VerifyForm({ account }: { account: AccountEmail }) {
  const { email, code, message, isCodeSent, sending, verifying } = useStore(account.state);
  const close = useCloseScreen('Explore');
  const verify = async () => {
    if (await verifyAccountEmail(account)) close();
  };
  return (
    <>
      <Labelled label="Email">
        <TextField
          label="Email"
          placeholder="you@example.com"
          value={email}
          onChangeText={(text) => typeEmail(account, text)}
          onSubmit={() => void sendAccountCode(account)}
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="email"
        />
      </Labelled>
      <Button
        label="Send code"
        // The next step is the one that stands out.
        variant={isCodeSent || code ? 'secondary' : 'primary'}
        loading={sending}
        onPress={() => void sendAccountCode(account)}
      />
      <Labelled label="Code">
        <CodeField
          placeholder="6-digit code"
          value={code}
          onChange={(text) => typeCode(account, text)}
          onSubmit={() => void verify()}
        />
      </Labelled>
      <MessageLine {...message} onOutdated={() => forgetMessage(account)} />
      <Button
        label="Verify email"
        loading={verifying}
        disabled={code.length !== CODE_LENGTH}
        onPress={() => void verify()}
      />
    </>
  );
}
