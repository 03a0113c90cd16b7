/** A number is that many days, today included. */
export const DASHBOARD_PERIODS = ['today', 'yesterday', '7', '15', '30', '60', '90'] as const;

export type DashboardPeriod = (typeof DASHBOARD_PERIODS)[number];

export type DashboardSettings = {
  readonly live: boolean;
  readonly refresh_seconds: number;
  readonly on_change: boolean;
  readonly pause_when_hidden: boolean;
  readonly default_period: DashboardPeriod;
  readonly periods: readonly DashboardPeriod[];
  readonly allow_custom: boolean;
  /** The widgets of each role that has its own, by role code. */
  readonly layouts?: Readonly<Record<string, readonly string[]>>;
};

export const DEFAULT_DASHBOARD_SETTINGS: DashboardSettings = {
  live: true,
  refresh_seconds: 60,
  on_change: true,
  pause_when_hidden: true,
  default_period: '7',
  periods: DASHBOARD_PERIODS,
  allow_custom: true,
};
