/** Choosing a product's options and note, for the till, the restaurant's orders and the waiter's screen. */

export { type ModifierChoice, ModifierSheet, type ModifierSheetProps } from './ModifierSheet.tsx';
export { NotePresets } from './NotePresets.tsx';
export { useModifierMenu } from './useModifierMenu.ts';
