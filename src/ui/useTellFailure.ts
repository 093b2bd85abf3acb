import { useNavigation } from '@react-navigation/native';
import { showAlert } from '../device/alert';

/** Says why something failed; and what it was, to whoever has left the screen where they did it. */
export function useTellFailure(what: string): (why: string) => void {
  const navigation = useNavigation();
  return (why) => showAlert({ title: navigation.isFocused() ? 'Error' : what, message: why });
}
