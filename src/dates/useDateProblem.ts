import { useNavigation } from '@react-navigation/native';
import { showAlert } from '../device/alert';
import { DateSlotApiError } from '../services/api/datesApi';
import { getErrorMessage } from '../services/requests/errorText';

/** Says why something did not save, and leads to the selfie check where that is what is missing. */
export function useDateProblem(fallback: string): (error: unknown) => void {
  const navigation = useNavigation();
  return (error) => {
    const message = getErrorMessage(error) || fallback;
    if (!(error instanceof DateSlotApiError) || error.code !== 'verify') return showAlert({ title: 'Dates', message });
    showAlert({
      title: 'Get verified',
      message,
      buttons: [
        { text: 'Not now', style: 'cancel' },
        { text: 'Get verified', onPress: () => navigation.navigate('Verification') },
      ],
    });
  };
}
