import { EmptyState } from './EmptyState';

interface LoadFailedProps {
  title: string;
  text: string;
  isRetrying?: boolean;
  onRetry: () => void;
}

/** Stands in the place of what couldn't be loaded. */
export const LoadFailed = ({ title, text, isRetrying, onRetry }: LoadFailedProps) => (
  <EmptyState
    icon="cloud-offline-outline"
    title={title}
    text={text}
    action={{ label: 'Try again', loading: isRetrying, onPress: onRetry }}
  />
);
