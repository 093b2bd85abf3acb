import { EmptyState } from './EmptyState';
import { BackOnline } from './useBackOnline';

interface LoadFailedProps {
  title: string;
  text: string;
  isRetrying?: boolean;
  onRetry: () => void;
}

/** Stands in the place of what couldn't be loaded, and tries by itself once the network is back. */
export const LoadFailed = ({ title, text, isRetrying, onRetry }: LoadFailedProps) => (
  <>
    <BackOnline onOnline={onRetry} />
    <EmptyState
      icon="cloud-offline-outline"
      title={title}
      text={text}
      action={{ label: 'Try again', loading: isRetrying, onPress: onRetry }}
    />
  </>
);
