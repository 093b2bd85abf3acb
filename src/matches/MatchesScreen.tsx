import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { FlatList, RefreshControl, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import type { MatchSummary } from '../services/api/matchesApi';
import { SavedNotice } from '../ui/SavedNotice';
import { Segmented } from '../ui/Segmented';
import { useAppTheme } from '../ui/ThemeProvider';
import { tabBarSize, useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { formatConversationTime } from '../ui/timeFormats';
import { GUTTER, space } from '../ui/tokens';
import { useListWindow } from '../ui/useListWindow';
import { DailyRequestReview } from './DailyRequestReview';
import { DailyRequestRow } from './DailyRequestRow';
import { acceptRequest, rejectRequest, reviewRequest } from './dailyAnswers';
import { requestName, requestPhoto } from './dailyRequestTexts';
import { MatchesHeader, MatchesSkeleton, NoMatches, NoRequests } from './MatchesStates';
import { MatchRow, matchName, matchRowHeight } from './MatchRow';
import { followMatchNews, visitMatchList } from './matchList';
import { holdRows, type MatchSegment, openMatchList, waitingRequests } from './matchListState';
import { refreshMatchList } from './matchRefresh';

const ROOM_BELOW = 28;
/** How far down the list still counts as at its top. */
const AT_TOP = 8;

const originOf = ({ source, daily_introduction_id, daily_can_reject }: MatchSummary) => ({
  source: source ?? undefined,
  dailyIntroductionId: daily_introduction_id ?? undefined,
  dailyCanReject: daily_can_reject,
});

/** The Matches tab: everybody to write to, and those who reached out through Daily and wait for an answer. */
export function MatchesScreen() {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const { fontScale } = useWindowDimensions();
  const isFocused = useIsFocused();
  const navigation = useNavigation();
  const [list] = useState(openMatchList);
  const state = useStore(list.state);
  const { matches, segment, reviewedId, answers, isRefreshing } = state;
  const { scrollProps, resetTabBar } = useTabBarHideOnScroll();
  const { windowSize, noteScroll } = useListWindow(11);

  useEffect(() => followMatchNews(list), [list]);
  useEffect(() => {
    if (isFocused) return visitMatchList(list);
  }, [list, isFocused]);

  const requests = waitingRequests(state);
  const reviewAnswer = reviewedId === null ? undefined : answers[reviewedId];
  const rowHeight = matchRowHeight(fontScale);
  const onRefresh = () => void refreshMatchList(list);
  const letGo = () => holdRows(list, { isTouched: false });
  const listProps = {
    ...scrollProps,
    showsVerticalScrollIndicator: false,
    refreshControl: <RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />,
    contentContainerStyle: [styles.content, { paddingBottom: tabBarSize(insets.bottom).height + ROOM_BELOW }],
  };

  const openChat = (match: MatchSummary) =>
    navigation.navigate('Chat', {
      matchId: match.match_id,
      userId: match.user_id,
      name: matchName(match),
      photoUrl: match.photo_url,
      verified: match.is_verified,
      ...originOf(match),
    });
  const openProfile = (match: MatchSummary) =>
    navigation.navigate('MatchProfile', {
      userId: match.user_id,
      matchId: match.match_id,
      name: matchName(match),
      ...originOf(match),
    });
  const accept = (request: IncomingDailyRequest) =>
    void acceptRequest(list, request, (matchId) =>
      navigation.navigate('Chat', {
        matchId,
        userId: request.profile.user_id,
        name: requestName(request),
        photoUrl: requestPhoto(request),
        verified: request.profile.is_verified,
        source: 'daily',
        dailyIntroductionId: request.id,
        dailyCanReject: false,
      }),
    );

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <MatchesHeader count={segment === 'primary' ? matches.length : requests.length} />
      <Segmented<MatchSegment>
        options={[
          { value: 'primary', label: 'Primary' },
          { value: 'daily', label: 'Daily', count: requests.length },
        ]}
        value={segment}
        onChange={(next) => {
          resetTabBar();
          holdRows(list, { isTouched: false, isScrolled: false });
          list.state.setState({ segment: next });
        }}
        style={styles.segments}
      />
      {state.hasFailed.matches && matches.length > 0 && (
        <SavedNotice
          text="Showing saved matches. We’ll refresh automatically."
          retryLabel="Retry matches refresh"
          isRefreshing={isRefreshing}
          onRetry={onRefresh}
        />
      )}
      {segment === 'primary' ? (
        <FlatList
          {...listProps}
          key="primary"
          data={matches}
          keyExtractor={({ match_id }) => `match:${match_id}`}
          renderItem={({ item }) => (
            <MatchRow
              match={item}
              time={formatConversationTime(item.last_message_at || item.matched_at)}
              height={rowHeight}
              onOpen={openChat}
              onOpenProfile={openProfile}
            />
          )}
          // At midnight, what was written today was written yesterday.
          extraData={new Date(state.now).toDateString()}
          // Few rows at a time: none of them holds up a frame of the fling.
          maxToRenderPerBatch={3}
          windowSize={windowSize}
          getItemLayout={(_, index) => ({ length: rowHeight, offset: rowHeight * index, index })}
          onTouchStart={() => holdRows(list, { isTouched: true })}
          onTouchEnd={letGo}
          onTouchCancel={letGo}
          onScroll={(event) => {
            scrollProps.onScroll(event);
            noteScroll();
            holdRows(list, { isScrolled: event.nativeEvent.contentOffset.y > AT_TOP });
          }}
          ListEmptyComponent={
            state.hasLoaded ? (
              <NoMatches
                hasFailed={state.hasFailed.matches}
                isRefreshing={isRefreshing}
                onRefresh={onRefresh}
                onOpenLikes={() => navigation.navigate('Home', { screen: 'Likes' })}
              />
            ) : (
              <MatchesSkeleton />
            )
          }
        />
      ) : (
        <FlatList
          {...listProps}
          key="daily"
          data={requests}
          keyExtractor={({ id }) => `daily:${id}`}
          renderItem={({ item }) => (
            <DailyRequestRow request={item} now={state.now} onReview={() => reviewRequest(list, item.id)} />
          )}
          ListEmptyComponent={
            state.hasLoaded ? (
              <NoRequests hasFailed={state.hasFailed.requests} isRefreshing={isRefreshing} onRefresh={onRefresh} />
            ) : (
              <MatchesSkeleton />
            )
          }
        />
      )}
      <DailyRequestReview
        isOpen={reviewedId !== null && reviewAnswer !== 'reject'}
        request={requests.find(({ id }) => id === reviewedId) ?? null}
        now={state.now}
        isBusy={reviewAnswer !== undefined}
        onClose={() => reviewRequest(list, null)}
        onAccept={accept}
        onReject={(request) => rejectRequest(list, request)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  segments: { marginHorizontal: GUTTER, marginBottom: space.md },
  content: { flexGrow: 1 },
});
