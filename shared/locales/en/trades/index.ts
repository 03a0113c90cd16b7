export const trades = {} as const;
