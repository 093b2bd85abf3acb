import { EmptyState } from './EmptyState';
import { BackOnline } from './useBackOnline';

interface LoadFailedProps {
  title: string;
  text: string;
  isRetrying?: boolean;
  /** The screen asks again by itself once the network is back, and whenever it comes into view. */
  isFollowed?: boolean;
  onRetry: () => void;
}

/** Stands in the place of what couldn't be loaded, and tries by itself once the network is back. */
export const LoadFailed = ({ title, text, isRetrying, isFollowed = false, onRetry }: LoadFailedProps) => (
  <>
    {!isFollowed && <BackOnline onOnline={onRetry} />}
    <EmptyState
      icon="cloud-offline-outline"
      title={title}
      text={text}
      action={{ label: 'Try again', loading: isRetrying, onPress: onRetry }}
    />
  </>
);
