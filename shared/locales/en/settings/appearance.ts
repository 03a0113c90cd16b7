/*
 * Holds the texts for the appearance settings of one computer: theme, density, touch mode, style,
 * font and depth, along with the exporting of logs and the loading of sample data. The texts are
 * written out except for the names of the described fonts, which are read from the labels in the
 * theme's font table. The list of font keys below decides which fonts get such a text, and each
 * key in it must exist in that table, because reading the label of a missing entry throws while
 * the module loads.
 */
import { fontChoices } from '../../../theme/fonts.ts';
import { textsFrom } from '../fromTables.ts';

/** The fonts whose names come with a description to translate. */
const DESCRIBED_FONTS = [
  'sans',
  'system',
  'grotesque',
  'humanist',
  'wide',
  'book',
  'slab',
  'jakarta',
  'rounded',
  'compact',
  'mono',
  'typewriter',
] as const;

/**
 * Several texts make promises that the behaviour behind them has to match: a font shows at once
 * but is kept only on saving, exported logs leave out passwords and keys, and sample data also
 * reaches the accounts and the other tills. Change the wording and the behaviour together. The num
 * tags in the font sample mark its figures and must stay in pairs. The sample message has two
 * independent plurals, so 1 product and 40 sales give "1 product and 40 sales were added." The
 * depth words are lower case to fit inside a line such as "Depth: nearly flat".
 */
export const settingsAppearance = {
  'settings.appearance.title': 'Appearance on this computer',
  'settings.appearance.theme': 'Theme',
  'settings.appearance.theme_system': 'System default',
  'settings.appearance.theme_light': 'Light',
  'settings.appearance.theme_dark': 'Dark',
  'settings.appearance.density': 'Density',
  'settings.appearance.density_comfortable': 'Comfortable',
  'settings.appearance.density_compact': 'Compact',
  'settings.appearance.touch_mode': 'Touch screen',
  'settings.appearance.touch_mode_hint': 'Larger buttons and rows, for fingers.',
  'settings.appearance.show_shortcuts': 'Show keyboard shortcuts',
  'settings.appearance.show_shortcuts_hint': 'Names the keys beside the buttons that have one.',
  'settings.appearance.style': 'Style',
  'settings.appearance.style_standard': 'Standard',
  'settings.appearance.style_glass': 'Glass',
  'settings.appearance.style_hint':
    'Glass makes cards slightly see-through. Standard is quicker on older computers.',
  'settings.appearance.font': 'Font',
  'settings.appearance.font_hint': 'Shown at once on the whole window. Kept only when you save.',
  'settings.appearance.font_group.bundled': 'Bundled',
  'settings.appearance.font_group.neat': 'Neat and legible',
  'settings.appearance.font_group.rounded': 'Rounded and friendly',
  'settings.appearance.font_group.geometric': 'Geometric',
  'settings.appearance.font_group.condensed': 'Condensed',
  'settings.appearance.font_group.serif': 'Serif',
  'settings.appearance.font_group.display': 'Display',
  'settings.appearance.font_group.handwriting': 'Handwriting and playful',
  'settings.appearance.font_group.monospaced': 'Monospaced',
  'settings.appearance.font_missing': '{name} (not installed)',
  'settings.appearance.font_substitute':
    'This font is not installed on this computer, so a similar one is shown.',
  'settings.appearance.font_sample':
    'Two loaves and a jar of honey come to <num>1,234.50</num>, with <num>67.89</num> in change.',
  'settings.appearance.depth_label': 'Depth: {depth}',
  'settings.appearance.depth_aria': 'Depth',
  'settings.appearance.depth_hint': 'How far buttons and tiles stand out.',
  'settings.appearance.depth.flat': 'flat',
  'settings.appearance.depth.near_flat': 'nearly flat',
  'settings.appearance.depth.light': 'light',
  'settings.appearance.depth.raised': 'raised',
  'settings.appearance.depth.deep': 'deep',
  'settings.appearance.preview_button': 'Button',
  'settings.appearance.preview_pay': 'Pay',
  'settings.appearance.preview_tile': 'Product',
  'settings.appearance.diagnostics_title': 'Diagnostics',
  'settings.appearance.diagnostics_description':
    'Support may ask for the logs of this computer. Passwords and keys are left out.',
  'settings.appearance.export_logs': 'Export logs',
  'settings.appearance.load_sample': 'Load sample data',
  'settings.appearance.sample_message':
    'This adds made-up products, customers, expenses and a week of sales in your name, also to the accounts and on your other tills. Only a data reset or a backup takes them out again.',
  'settings.appearance.toast.sample_loaded': 'Sample data loaded',
  'settings.appearance.toast.sample_loaded_body':
    '{products, plural, one {# product} other {# products}} and {sales, plural, one {# sale} other {# sales}} were added.',
  'settings.appearance.toast.sample_failed': 'Could not load the sample data',
  'settings.appearance.toast.logs_exported': 'Logs exported',
  ...textsFrom(DESCRIBED_FONTS, (key) => [[`settings.appearance.font_name.${key}`, fontChoices[key].label]]),
} as const;
