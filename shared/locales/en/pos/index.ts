export const pos = {} as const;
