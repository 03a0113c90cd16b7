export const fashion = {} as const;
