/*
 * Lets a member choose how to log in: a social account, email or username. `useSocialSignIn`
 * supplies the state that `ChooserFrame` works with, and the other choices only navigate.
 */
import { useNavigation } from '@react-navigation/native';
import { ChooserFrame, type SocialSignInProps, useSocialSignIn } from './authChooser';
import { AuthButton, TextLink } from './authForm';

export function LoginScreen(props: SocialSignInProps) {
  // With `pop: true`, React Navigation returns to a screen of that name already in the stack
  // instead of pushing a second one, so switching between login and sign-up does not pile up
  // screens.
  const navigation = useNavigation();
  const social = useSocialSignIn(props);
  // One flag locks both buttons and the link together.
  const { disabled } = social;
  return (
    <ChooserFrame
      title="Welcome back"
      subtitle="Log in and pick up where you left off"
      social={social}
      links={
        <TextLink
          lead="New here?"
          label="Create an account"
          disabled={disabled}
          onPress={() => navigation.navigate('Signup', undefined, { pop: true })}
        />
      }
    >
      <AuthButton
        label="Continue with email"
        icon="mail-outline"
        disabled={disabled}
        onPress={() => navigation.navigate('EmailLogin', undefined, { pop: true })}
      />
      <AuthButton
        label="Log in with username"
        icon="person-outline"
        variant="secondary"
        disabled={disabled}
        onPress={() => navigation.navigate('UsernameLogin', undefined, { pop: true })}
      />
    </ChooserFrame>
  );
}
