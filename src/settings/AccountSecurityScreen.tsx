import { useNavigation } from '@react-navigation/native';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { Button } from '../ui/Button';
import { PageScroll } from '../ui/PageScroll';
import { RowGroup } from '../ui/RowGroup';
import { Section } from '../ui/Section';
import { useAppTheme } from '../ui/ThemeProvider';
import { space } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { canAddPassword, passwordRow } from './passwordRow';
import { describeAddress, fetchAccountAuth, useAccountAuth } from './useAccountAuth';

export interface AccountSecurityScreenProps {
  accountEmail: string | null;
  onLogout: () => void;
}

/** How the member signs in, and the ways to change it or to leave. */
export function AccountSecurityScreen({ accountEmail, onLogout }: AccountSecurityScreenProps) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const auth = useAccountAuth();
  const { running, run } = useOneAtATime<'password'>();
  const email = (auth?.email || accountEmail || '').trim();
  const isVerified = auth?.email_verified === true;

  const openPassword = async () => {
    const known = auth ?? (await fetchAccountAuth());
    if (!navigation.isFocused()) return;
    const prefillEmail = accountEmail || known?.email || undefined;
    if (canAddPassword(known)) navigation.navigate('ForgotPassword', { mode: 'set_password', prefillEmail });
    else navigation.navigate('ChangePassword');
  };
  return (
    <PageScroll gap={space.xxl}>
      <Section title="Account">
        <RowGroup
          rows={[
            {
              icon: 'mail-outline',
              title: 'Email address',
              subtitle: describeAddress(email, isVerified),
            },
            ...(isVerified
              ? []
              : [
                  {
                    ...(email
                      ? ({
                          icon: 'checkmark-circle-outline',
                          title: 'Verify email',
                          subtitle: 'Send a code to this email.',
                        } as const)
                      : ({
                          icon: 'add-circle-outline',
                          title: 'Add email',
                          subtitle: 'Add email for recovery.',
                        } as const)),
                    onPress: () => navigation.navigate('AccountEmail'),
                  },
                ]),
            {
              ...passwordRow(auth),
              onPress: () => run('password', openPassword),
              right: running && <ActivityIndicator color={colors.accent} />,
            },
            {
              icon: 'trash-outline',
              title: 'Request account deletion',
              tone: 'danger',
              onPress: () => navigation.navigate('DeleteAccount'),
            },
          ]}
        />
      </Section>
      <Section title="Legal">
        <RowGroup
          rows={[
            {
              icon: 'document-text-outline',
              title: 'Terms & Privacy Policy',
              onPress: () => navigation.navigate('Terms'),
            },
          ]}
        />
      </Section>
      <Button
        label="Log out"
        variant="ghost"
        onPress={onLogout}
        style={[styles.logOut, { borderColor: colors.accent }]}
      />
    </PageScroll>
  );
}

const styles = StyleSheet.create({
  logOut: { borderWidth: 1.5 },
});
