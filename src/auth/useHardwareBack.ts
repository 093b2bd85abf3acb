import { NavigationContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent } from 'react';
import { subscribeToHardwareBack } from '../device/hardwareBack';

/**
 * Answers the phone's back button while this screen is in front; true means that it dealt with the press. Also for the
 * screens that stand in the app's place, without a navigator around them.
 */
export function useHardwareBack(onPress: () => boolean): void {
  const navigation = use(NavigationContext);
  const press = useEffectEvent(() => (navigation?.isFocused() ?? true) && onPress());
  useEffect(() => subscribeToHardwareBack(() => press()), []);
}
