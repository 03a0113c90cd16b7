import { type RefObject, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { GymMember } from '../../../main/services/gym/records.ts';
import { mayBePrintedAs } from '../../../shared/business/numbering.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Typeahead, useDebounced } from '../../kit/index.ts';
import { Dotted, StandingTag } from './labels.tsx';

type Props = {
  onPick: (member: GymMember) => void;
  placeholder?: string;
  ref?: RefObject<HTMLInputElement | null>;
};

/** Finds any customer, also one who never had a membership. */
export function MemberPicker({ onPick, placeholder, ref }: Props) {
  const { t } = useT();
  const own = useRef<HTMLInputElement>(null);
  const box = ref ?? own;
  const [text, setText] = useState('');
  const search = useDebounced(text.trim());
  const found = useQuery('gym.members', { search }, { enabled: search !== '' });
  // A pick acts at once, so the results of an earlier text are never offered.
  const current = search === text.trim() && !found.loading;

  function pick(member: GymMember) {
    setText('');
    onPick(member);
  }

  /** A scanner's Enter comes before the search has begun, and the next code may follow at once. */
  function pickScanned(typed: string): boolean {
    const code = typed.trim().toLowerCase();
    if (!code || current) return false;
    setText('');
    void call('gym.members', { search: code })
      .then((members) => members.filter((member) => mayBePrintedAs(member.code ?? '', code)))
      .catch(() => [])
      .then(([member, another]) => {
        if (member && !another) return onPick(member);
        if (box.current?.value) return;
        flushSync(() => setText(typed));
        // The next card replaces it.
        if (document.activeElement === box.current) box.current?.select();
      });
    return true;
  }

  return (
    <Typeahead
      ref={box}
      autoFocus
      value={text}
      onChange={setText}
      placeholder={placeholder ?? t('trades.gym.find_member')}
      results={current ? (found.data ?? []) : undefined}
      loading={!current}
      emptyText={found.error ?? undefined}
      itemKey={({ customer_id }) => customer_id}
      renderItem={({ name, code, phone, standing }) => (
        <span className="gym-found">
          <Dotted texts={[name, code, phone]} />
          <StandingTag standing={standing} />
        </span>
      )}
      onPick={pick}
      onEnter={pickScanned}
    />
  );
}
