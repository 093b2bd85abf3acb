import { useStore } from 'zustand';
import { Button, type ButtonProps } from '../../ui/Button';
import { actOnDate, type DatePage } from './datePage';

interface DateActionButtonProps extends Pick<ButtonProps, 'label' | 'variant' | 'compact' | 'disabled'> {
  page: DatePage;
  action: Parameters<typeof actOnDate>[2];
}

/** Sends something about the date. While one does, no other can. */
export function DateActionButton({ page, action, disabled = false, ...button }: DateActionButtonProps) {
  const busy = useStore(page.state, (state) => state.busy);
  const isRunning = busy === button.label;
  return (
    <Button
      {...button}
      loading={isRunning}
      disabled={disabled || (busy !== null && !isRunning)}
      onPress={() => void actOnDate(page, button.label, action)}
    />
  );
}
