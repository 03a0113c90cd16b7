import { createContext, useContext, useLayoutEffect } from 'react';

/** What a form shares with the `Field`s inside it. */
export type FieldRegistry = {
  errors: ReadonlyMap<string, string>;
  /** The named fields that are on the screen. */
  fields: Map<string, { required: boolean }>;
};

export const FieldRegistryContext = createContext<FieldRegistry | null>(null);

/** Registers a named field with the form around it, and answers the error that the form has for it. */
export function useFormError(name: string | undefined, required = false): string | undefined {
  const registry = useContext(FieldRegistryContext);
  const fields = registry?.fields;
  useLayoutEffect(() => {
    if (!name || !fields) return;
    fields.set(name, { required });
    return () => void fields.delete(name);
  }, [fields, name, required]);
  return name ? registry?.errors.get(name) : undefined;
}
