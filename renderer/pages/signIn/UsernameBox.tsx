/*
 * Combines a free text field with a list of the people who work here. The parent owns the
 * username, while the box keeps whether the list is open, what was typed since it opened and which
 * row is active. Mouse and keyboard both end in `pick`, which reports the username, closes the
 * list and moves the focus on with `goOn`. A name that is on nobody's row can still be typed.
 */
import { CircleUser } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';

import type { BootstrapPerson } from '../../../main/services/app/records.ts';
import { useT } from '../../core/language.ts';
import { PickList } from '../../kit/choices/PickList.tsx';
import { Avatar, Icon, matchesAll } from '../../kit/index.ts';

export type UsernameBoxProps = {
  value: string;
  onChange: (username: string) => void;
  people: readonly BootstrapPerson[];
  autoFocus: boolean;
};

/** A username is typed, or picked among the people who work here. */
export function UsernameBox({ value, onChange, people, autoFocus }: UsernameBoxProps) {
  const { t } = useT();
  const id = useId();
  const box = useRef<HTMLInputElement>(null);
  const [open, setOpen] = useState(false);
  /** Until something is typed, the list offers everybody. */
  const [typed, setTyped] = useState('');
  // The index of a row in `offered`, or -1 for none, in which case Enter takes the name as typed.
  const [active, setActive] = useState(-1);

  const label = t('auth.login.username');
  // Only decides whether a face or the plain icon is shown. Case and outer spaces do not matter,
  // so " Anna " finds "anna".
  const known = people.find(({ username }) => username.toLowerCase() === value.trim().toLowerCase());
  // Filters by `typed` and not by `value`; otherwise a username filled in from last time would
  // narrow the list to that one person as soon as it opened.
  const offered = people.filter((person) => matchesAll(`${person.full_name} ${person.username}`, typed));
  // An open list without matches counts as closed, so Enter and Escape are not caught for rows
  // that nobody sees.
  const shown = open && offered.length > 0;

  // Opens the list afresh, with everybody in it and no row active, even if a name already stands
  // in the field.
  function show() {
    setTyped('');
    setActive(-1);
    setOpen(true);
  }

  function pick(place: number) {
    const person = offered[place];
    if (!person) return;
    onChange(person.username);
    setOpen(false);
    goOn();
  }

  /** To the password where one is asked for; otherwise the keyboard belongs to the keypad. */
  function goOn() {
    // Finds the password field by the `autocomplete` value it gets in `CredentialsCard`, so the
    // two must stay the same. In PIN mode there is no such field, and the box just gives up the
    // focus.
    const next = box.current?.form?.querySelector<HTMLInputElement>('input[autocomplete="current-password"]');
    if (next) next.focus();
    else box.current?.blur();
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step) {
      // Keeps the arrow from moving the text cursor.
      event.preventDefault();
      if (!shown) show();
      // The updater form matters: after `show()` it starts from the -1 just set, so the first
      // arrow lands on row 0. With three people, Down on row 2 stays on 2 and Up on row 0 stays on
      // 0.
      setActive((place) => Math.max(0, Math.min(offered.length - 1, place + step)));
    } else if (event.key === 'Enter' && shown && active >= 0) {
      // Enter picks the row here; without this it could also submit the form.
      event.preventDefault();
      pick(active);
    } else if (event.key === 'Enter' && value.trim()) {
      // Or the PIN would be typed after the name, for everybody to read.
      setOpen(false);
      goOn();
    } else if (event.key === 'Escape' && shown) {
      event.preventDefault();
      setOpen(false);
    }
  }

  return (
    <span className="input-box username">
      <span className="input-start">
        {known ? (
          <Avatar name={known.full_name} path={known.avatar_path} size={28} decorative />
        ) : (
          <Icon icon={CircleUser} size={20} />
        )}
      </span>
      <input
        ref={box}
        className="input"
        role="combobox"
        aria-label={label}
        aria-expanded={shown}
        aria-controls={shown ? id : undefined}
        aria-autocomplete="list"
        aria-activedescendant={shown && active >= 0 ? `${id}-${active}` : undefined}
        placeholder={label}
        autoComplete="off"
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: nothing can happen here before a name is given
        autoFocus={autoFocus}
        value={value}
        onClick={show}
        onBlur={() => setOpen(false)}
        onKeyDown={onKeyDown}
        onChange={(event) => {
          onChange(event.target.value);
          setTyped(event.target.value);
          // The rows change with the text, so an old index could point to another person.
          setActive(-1);
          setOpen(true);
        }}
      />
      {shown && (
        <PickList
          id={id}
          anchor={box}
          label={label}
          selects="active"
          active={active}
          onActive={setActive}
          onPick={pick}
          rows={offered.map((person) => ({
            key: String(person.id),
            content: (
              <span className="username-row">
                <Avatar name={person.full_name} path={person.avatar_path} size={34} decorative />
                <span>
                  {person.full_name}
                  <small>{person.username}</small>
                </span>
              </span>
            ),
          }))}
        />
      )}
    </span>
  );
}
