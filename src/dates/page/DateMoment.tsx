import { useEffect, useEffectEvent, useState } from 'react';
import type { DateSlot } from '../../services/api/dateRecords';
import { CelebrationButton, CelebrationOverlay } from '../../ui/CelebrationOverlay';
import { type DateMomentKind, dateMomentFor } from '../dateRules';
import { type DateMomentContent, momentContent } from './dateMomentContent';
import { dateMomentSeen, markDateMomentSeen } from './dateMomentMarkers';

interface DateMomentProps {
  accountKey: string;
  date: DateSlot;
}

/** Celebrates once what has become of a date. */
export function DateMoment({ accountKey, date }: DateMomentProps) {
  const [moment, setMoment] = useState<{ kind: DateMomentKind; content: DateMomentContent } | null>(null);
  const due = dateMomentFor(date);
  const begin = useEffectEvent((kind: DateMomentKind) => setMoment({ kind, content: momentContent(date, kind) }));
  useEffect(() => {
    if (!due) return;
    let isOver = false;
    void dateMomentSeen(accountKey, date.id, due).then((isSeen) => {
      if (!isSeen && !isOver) begin(due);
    });
    return () => {
      isOver = true;
    };
  }, [accountKey, date.id, due]);

  if (!moment) return null;
  const close = () => {
    markDateMomentSeen(accountKey, date.id, moment.kind);
    setMoment(null);
  };
  const { content } = moment;
  return (
    <CelebrationOverlay celebration={content} icon={{ name: content.icon, size: 28 }} onBack={close}>
      <CelebrationButton label={content.action} onPress={close} />
    </CelebrationOverlay>
  );
}
