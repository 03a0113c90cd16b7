export type TemplateValues = Readonly<Record<string, string | number | null | undefined>>;

/**
 * Fills the {placeholders} of a text that a shop wrote. Values go in literally and are not searched for further
 * placeholders. A placeholder without a value stays as typed.
 */
export function fillTemplate(template: string, values: TemplateValues): string {
  return template.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    String((Object.hasOwn(values, name) ? values[name] : null) ?? placeholder),
  );
}
