import { useApp } from './app.ts';

/** What somebody had typed, and the values from which they started. */
export type Draft<Values> = { base: Values; typed: Partial<Values>; answers: unknown };

/** Only in this window's memory, so nothing of it is stored. */
const drafts = new Map<string, Draft<unknown>>();

const ownKey = (form: string) => `${useApp.getState().session?.id} ${form}`;

/** Keeps a half-filled form of the signed-in person, who is about to be signed out because nobody is there. */
export function keepDraft<Values>(form: string, draft: Draft<Values>): void {
  drafts.set(ownKey(form), draft);
}

export function dropDraft(form: string): void {
  drafts.delete(ownKey(form));
}

/**
 * Gives back, once, what the signed-in person had typed into this form, unless the record has got other values there
 * since.
 */
export function takeDraft<Values extends object>(form: string, initial: Values): Draft<Values> | undefined {
  const draft = drafts.get(ownKey(form)) as Draft<Values> | undefined;
  const isCurrent = (field: string) => {
    const key = field as keyof Values;
    return JSON.stringify(draft?.base[key]) === JSON.stringify(initial[key]);
  };
  if (!draft || !Object.keys(draft.typed).every(isCurrent)) return undefined;
  dropDraft(form);
  return draft;
}

const begun = new Map<string, unknown>();

/** Keeps what the signed-in person has begun on a page while they look something up on another; undefined forgets it. */
export function keepBegun<Work>(page: string, work: Work | undefined): void {
  if (work) begun.set(ownKey(page), work);
  else begun.delete(ownKey(page));
}

export const begunOn = <Work>(page: string) => begun.get(ownKey(page)) as Work | undefined;
