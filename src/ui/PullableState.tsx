import type { ReactNode } from 'react';
import { RefreshControl, ScrollView, StyleSheet } from 'react-native';
import { TAB_BAR_HEIGHT } from './tabBarFrame';

export interface PullableStateProps {
  isRefreshing: boolean;
  onRefresh: () => void;
  children: ReactNode;
}

/** A tab without anybody in it can be pulled down like any list. */
export const PullableState = ({ isRefreshing, onRefresh, children }: PullableStateProps) => (
  <ScrollView
    contentContainerStyle={styles.state}
    refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
  >
    {children}
  </ScrollView>
);

const styles = StyleSheet.create({
  state: { flexGrow: 1, paddingBottom: TAB_BAR_HEIGHT },
});
