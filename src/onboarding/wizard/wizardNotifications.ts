import { showAlert } from '../../device/alert';
import { openAppSettings } from '../../device/links';
import { requestPushPermission } from '../../device/push';
import { markPushPermissionPrompted } from '../../services/pushPermission';
import { saveStepBehind, type Wizard } from './wizard';
import { skipStep } from './wizardWalk';

export const skipNotifications = (wizard: Wizard): void => skipStep(wizard, 'notifications');

/** Has the system ask the member. Never rejects. */
export async function askForNotifications(wizard: Wizard): Promise<void> {
  // The app doesn't ask again by itself.
  markPushPermissionPrompted();
  const status = await requestPushPermission().then(
    (permission) => permission.status,
    () => 'failed',
  );
  if (!wizard.memory.isOpen) return;
  if (status === 'denied') {
    showAlert({
      title: 'Notifications Blocked',
      message: 'Please enable notifications in your device settings to receive match and message alerts.',
      buttons: [
        { text: 'Skip', style: 'cancel', onPress: () => skipNotifications(wizard) },
        { text: 'Open Settings', onPress: () => void openAppSettings().catch(() => {}) },
      ],
    });
    return;
  }
  if (status === 'granted') {
    wizard.shell.onNotificationPermissionGranted();
    wizard.state.setState({ notificationsOn: true });
  }
  saveStepBehind(wizard, 'notifications', 'notifications');
}
