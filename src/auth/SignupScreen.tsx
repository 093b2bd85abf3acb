/*
 * Offers the ways to open an account: the social sign-ins, email, and a username for people
 * without email. useSocialSignIn keeps the running state and the message, and ChooserFrame draws
 * them, so the screen adds only its links and the email button. The disabled flag covers both a
 * running social sign-in and authBusy from the parent.
 */
import { useNavigation } from '@react-navigation/native';
import { ChooserFrame, type SocialSignInProps, useSocialSignIn } from './authChooser';
import { AuthButton, TextLink } from './authForm';

export function SignupScreen(props: SocialSignInProps) {
  const navigation = useNavigation();
  const social = useSocialSignIn(props);
  const { disabled } = social;
  return (
    <ChooserFrame
      title="Create your account"
      subtitle="Meet Southern Africans who want a real connection"
      social={social}
      alwaysShowsTerms
      links={
        <>
          <TextLink
            lead="Already have an account?"
            label="Log in"
            disabled={disabled}
            onPress={() => navigation.navigate('Login', undefined, { pop: true })}
          />
          <TextLink
            lead="No email account?"
            label="Sign up with username"
            onPress={() => {
              // The check sits in the handler because this link isn't given the disabled prop: a
              // press during a sign-in is dropped. With pop, a UsernameSignup screen already in
              // the stack is returned to instead of being pushed again.
              if (!disabled) navigation.navigate('UsernameSignup', undefined, { pop: true });
            }}
          />
        </>
      }
    >
      <AuthButton
        label="Continue with email"
        icon="mail-outline"
        disabled={disabled}
        onPress={() => navigation.navigate('EmailSignup', undefined, { pop: true })}
      />
    </ChooserFrame>
  );
}
