type ListLoadState = 'loading' | 'failed' | 'empty' | 'list';

interface ListLoad {
  /** Null until something was loaded, or found on the phone. */
  items: readonly unknown[] | null;
  isLoading: boolean;
  hasFailed: boolean;
}

/** What was loaded once stays on the screen, whatever happens to later loads. */
export function resolveListLoadState({ items, isLoading, hasFailed }: ListLoad): ListLoadState {
  if (items) return items.length > 0 ? 'list' : 'empty';
  if (isLoading) return 'loading';
  return hasFailed ? 'failed' : 'empty';
}
