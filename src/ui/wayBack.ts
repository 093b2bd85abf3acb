import { NavigationContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent } from 'react';
import { subscribeToHardwareBack } from '../device/hardwareBack';

// Both also serve the screens that stand in the app's place, without a navigator around them.

/** Leaves this screen, and no second one when it is pressed twice. */
export function useGoBack(): () => void {
  const navigation = use(NavigationContext);
  return () => {
    if (navigation?.isFocused()) navigation.goBack();
  };
}

/** Takes the phone's back button over while this screen is in front; without a function it does what it always does. */
export function useHardwareBack(onPress: (() => void) | undefined): void {
  const navigation = use(NavigationContext);
  const press = useEffectEvent(() => {
    if (!onPress || navigation?.isFocused() === false) return false;
    onPress();
    return true;
  });
  useEffect(() => subscribeToHardwareBack(() => press()), []);
}
