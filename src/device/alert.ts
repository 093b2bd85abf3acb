import { Alert } from 'react-native';
import type { AlertRequest } from './alertTypes';

export function showAlert({ title, message, buttons, cancelable = false, onDismiss }: AlertRequest): void {
  Alert.alert(title, message, buttons && [...buttons], { cancelable, onDismiss });
}
