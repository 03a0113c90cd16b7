import { cloneElement, Fragment, type ReactElement, type ReactNode } from 'react';
import type { MessagePart } from '../../shared/i18n/format.ts';
import type { MessageArguments, MessageKey } from '../../shared/i18n/keys.ts';
import type { Translator } from '../../shared/i18n/translator.ts';
import { useT } from './language.ts';

/** The element to render for each tag of a message. */
export type TagElements = Readonly<Record<string, ReactElement>>;

/** Tags become the elements given for them; a tag without one leaves its text. */
function renderParts(parts: readonly MessagePart[], elements: TagElements = {}): ReactNode[] {
  return parts.map((part, index) => {
    if (typeof part === 'string') return part;
    const children = renderParts(part.children, elements);
    const element = Object.hasOwn(elements, part.tag) ? elements[part.tag] : undefined;
    // A message's parts never change order, so the index is a stable key.
    if (!element) return <Fragment key={String(index)}>{children}</Fragment>;
    return children.length > 0
      ? cloneElement(element, { key: index }, ...children)
      : cloneElement(element, { key: index });
  });
}

type TransProps<Key extends MessageKey> = {
  k: Key;
  components?: TagElements;
  /** Another translator than the window's own. */
  t?: Translator;
} & (undefined extends MessageArguments<Key>[0]
  ? { params?: MessageArguments<Key>[0] }
  : { params: MessageArguments<Key>[0] });

/** A message whose text holds tags: `<Trans k="…" components={{ link: <Link to="…" /> }} />`. */
export function Trans<Key extends MessageKey>({ k, params, components, t }: TransProps<Key>) {
  const own = useT();
  return <>{renderParts((t ?? own).parts(k, params), components)}</>;
}
