/*
 * Puts a state's content into a scroll view with a refresh control, padded at the bottom by the
 * tab bar's height and stretched to fill the screen when short.
 */
import type { ReactNode } from 'react';
import { RefreshControl, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { tabBarSize } from './tabBarFrame';

export interface PullableStateProps {
  /**
   * Owned by the caller, who should set it once onRefresh is called; otherwise the spinner goes
   * away at once.
   */
  isRefreshing: boolean;
  onRefresh: () => void;
  children: ReactNode;
}

/** A tab without anybody in it can be pulled down like any list. */
export function PullableState({ isRefreshing, onRefresh, children }: PullableStateProps) {
  const { height } = tabBarSize(useSafeAreaInsets().bottom);
  return (
    <ScrollView
      contentContainerStyle={{ flexGrow: 1, paddingBottom: height }}
      refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
    >
      {children}
    </ScrollView>
  );
}
