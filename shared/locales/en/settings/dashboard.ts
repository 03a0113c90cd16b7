/**
 * Texts for the dashboard settings: live refresh, the periods on offer and the widgets of each
 * role. The interval is described as the longest wait, since a sale, payment or sync can bring a
 * refresh sooner. Its plural forms leave out the number for one, so 1 gives "Every second" and 30
 * gives "Every 30 seconds". The hints also tell people that the opening period is always offered
 * and that widget choices are saved at once, so these texts must follow any change in that
 * behaviour.
 */
export const settingsDashboard = {
  'settings.dashboard.live_title': 'Live refresh',
  'settings.dashboard.live_description': 'How the dashboard keeps itself up to date, on every till.',
  'settings.dashboard.live': 'Refresh by itself',
  'settings.dashboard.live_hint':
    'When off, the figures are read as the dashboard opens and as the period changes.',
  'settings.dashboard.how_often': 'How often',
  'settings.dashboard.how_often_hint': 'The longest that the figures go without a refresh.',
  'settings.dashboard.every_seconds': '{count, plural, one {Every second} other {Every # seconds}}',
  'settings.dashboard.every_minutes': '{count, plural, one {Every minute} other {Every # minutes}}',
  'settings.dashboard.on_change': 'Refresh when something changes',
  'settings.dashboard.on_change_hint':
    'After a sale, a payment or a sync, without waiting for the next refresh.',
  'settings.dashboard.pause_hidden': 'Pause while the window is hidden',
  'settings.dashboard.pause_hidden_hint': 'The dashboard catches up when the window is shown again.',
  'settings.dashboard.periods_title': 'Periods',
  'settings.dashboard.periods_description': 'The periods that people can choose on the dashboard.',
  'settings.dashboard.opens_on': 'Opens on',
  'settings.dashboard.offered': 'Periods offered',
  'settings.dashboard.default_always_offered': 'The period that the dashboard opens on is always offered.',
  'settings.dashboard.allow_custom': 'Allow a custom range',
  'settings.dashboard.layouts_title': 'Widgets by role',
  'settings.dashboard.layouts_description':
    'Choose the optional widgets that each role sees. Changes here are saved at once.',
  'settings.dashboard.layouts_role': 'Role',
  'settings.dashboard.layouts_compose': 'Choose this role’s widgets',
  'settings.dashboard.layouts_compose_hint': 'When off, the role sees the usual widgets of your trade.',
  'settings.dashboard.widget_not_allowed': 'This role lacks the permission, so it won’t see this widget.',
} as const;
