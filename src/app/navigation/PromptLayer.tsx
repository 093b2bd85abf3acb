import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { DateAskOnOpen } from '../../dates/asks/DateAskOnOpen';
import { DatesPopup } from '../../dates/DatesPopup';
import { AddSongPrompt } from '../../prompts/AddSongPrompt';
import { AppRatingPrompt } from '../../prompts/AppRatingPrompt';
import { AppUpdateNotice } from '../../prompts/AppUpdateNotice';
import { LabsQuestionsPrompt } from '../../prompts/LabsQuestionsPrompt';
import { LegacyIdentityRepairPrompt } from '../../prompts/LegacyIdentityRepairPrompt';
import { MatchMomentHost } from '../../prompts/MatchMomentHost';
import { MatchmakerPrompt } from '../../prompts/MatchmakerPrompt';
import type { PromptNavigation } from '../../prompts/quietTabTurn';
import { useFreeMoment } from '../../prompts/useFreeMoment';
import { VerifyProfilePrompt } from '../../prompts/VerifyProfilePrompt';
import { arePromptsEnabled, isAccountBlocked, isIdentityRepairVisible } from '../account/gates';
import { onIdentityRepairSubmit } from '../ownProfile/profileSaves';
import { setShell, shellAccountKey, shellState } from '../shellState';
import { navigationRef, openRoute, subscribeToRouteChanges } from './navigationRef';
import type { MainRoutes } from './routes';

/** The prompts outlive the container of a gate, and a listener that the handle is given goes with that one. */
const navigation: PromptNavigation = {
  isReady: () => navigationRef.isReady(),
  getCurrentRoute: () => navigationRef.getCurrentRoute(),
  addListener: (_type, listener) => subscribeToRouteChanges(listener),
};

function open<Name extends keyof MainRoutes>(routeName: Name, params?: MainRoutes[Name]): void {
  if (navigationRef.isReady()) openRoute({ routeName, params });
}

function pickDateTime(canPick: boolean, city: string | null): void {
  if (canPick) open('DateFind', city ? { city } : undefined);
  else open('Home', { screen: 'Meets', params: { openDates: Date.now() } });
}

/** What may show above any screen. A prompt starts afresh when the account changes. */
export function PromptLayer() {
  const { account, enabled, covered, repairVisible, fields } = useStore(
    shellState,
    useShallow((state) => ({
      account: shellAccountKey(state),
      enabled: arePromptsEnabled(state),
      covered: state.appLocked || isAccountBlocked(state),
      repairVisible: isIdentityRepairVisible(state),
      fields: state.identityRepairFields,
    })),
  );
  const mayAskForDetails = useFreeMoment(repairVisible && !covered, navigation);
  const key = account || 'signed-out';
  const common = { enabled, navigation };
  return (
    <>
      <LegacyIdentityRepairPrompt
        key={`identity-${key}`}
        visible={mayAskForDetails}
        fields={fields ?? []}
        onDismiss={() => setShell({ identityRepairDismissed: true })}
        onSubmit={onIdentityRepairSubmit}
      />
      <VerifyProfilePrompt
        key={`verify-${key}`}
        {...common}
        accountKey={account}
        onVerify={() => open('Verification')}
      />
      <AppUpdateNotice {...common} />
      <AddSongPrompt
        key={`add-song-${key}`}
        {...common}
        accountKey={account}
        onAddSong={() => open('EditProfile', { section: 'song' })}
      />
      <LabsQuestionsPrompt key={`labs-${key}`} {...common} />
      <AppRatingPrompt key={`app-rating-${key}`} {...common} accountKey={account} />
      <DateAskOnOpen
        key={`date-ask-${key}`}
        {...common}
        accountKey={account}
        onSayYes={(dateId) => open('DateSlot', { dateId })}
      />
      <DatesPopup key={`dates-popup-${key}`} {...common} accountKey={account} onPickTime={pickDateTime} />
      <MatchmakerPrompt key={`matchmaker-${key}`} {...common} />
      <MatchMomentHost covered={covered} />
    </>
  );
}
