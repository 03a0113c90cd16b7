/** One of the theme's six chart colours, or a colour with a meaning. */
export type ChartColour = 1 | 2 | 3 | 4 | 5 | 6 | 'accent' | 'ok' | 'warn' | 'bad' | 'info' | 'ink-3';

export function chartColour(colour: ChartColour): string {
  return typeof colour === 'number' ? `var(--chart-${colour})` : `var(--${colour})`;
}

const IN_TURN = [1, 2, 3, 4, 5, 6] as const;

/** The colour of the series or segment at a place, counted from 0. */
export function colourInTurn(place: number): ChartColour {
  return IN_TURN[place % IN_TURN.length]!;
}
