/*
 * Builds the Zod schema that decides whether a partial change to the settings is acceptable.
 * settingsPatch joins the builders further down into one strict object, and section gives the
 * nested groups the same strict but optional form. Rules that span several fields sit on the group
 * that holds them, and see only what the patch contains, not the settings already stored. No
 * defaults are filled in, so a field left out stays out. Some texts are trimmed or upper-cased
 * while parsing, so the parsed result can differ from the input. The exported builders offer
 * single pieces for use elsewhere.
 */
import { isAbsolute } from 'node:path';
import { z } from 'zod';
import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import { DASHBOARD_PERIODS } from '../../../shared/dashboard/settings.ts';
import { FASHION_MESSAGING, FASHION_PAY_MODELS, FASHION_SUBTYPES } from '../../../shared/fashion/settings.ts';
import { englishOf } from '../../../shared/i18n/english.ts';
import {
  RECEIPT_BLOCKS,
  RECEIPT_CODE_CONTENTS,
  RECEIPT_CODE_KINDS,
  RECEIPT_CODE_POSITIONS,
  RECEIPT_CODE_SIZES,
  RECEIPT_DESIGNS,
  RECEIPT_ELEMENTS,
  RECEIPT_FONTS,
  RECEIPT_LIMITS,
} from '../../../shared/printing/receiptLayout.ts';
import { receiptMarginProblem } from '../../../shared/printing/receiptLayoutRules.ts';
import { APPROVAL_AREAS } from '../../../shared/settings/approvals.ts';
import { PALETTE_MODES } from '../../../shared/settings/branding.ts';
import {
  DENSITIES,
  PRESS_EFFECTS,
  SURFACE_STYLES,
  THEMES,
  UPDATE_CHANNELS,
} from '../../../shared/settings/device.ts';
import { PAPER_SIZES, RECEIPT_SEND_CHANNELS, TAX_DISPLAYS } from '../../../shared/settings/receipt.ts';
import type { SettingsPatch } from '../../../shared/settings/settings.ts';
import { TILE_SIZES, TILL_LAYOUTS } from '../../../shared/settings/till.ts';
import { FORM_POSITIONS, LAYOUTS, LOGO_POSITIONS, MEDIA, PATTERNS } from '../../../shared/signIn/design.ts';
import { FONT_KEYS } from '../../../shared/theme/fonts.ts';
import { MAX_IDLE_MINUTES } from '../../../shared/users/idle.ts';
import { isPictureAddress } from '../../pictures.ts';
import {
  customLanguage,
  hhmm,
  id,
  languageCode,
  money,
  pct,
  recipientAddresses,
  recipientNumbers,
  shortText,
} from './parts.ts';

/**
 * Only the length is capped: an empty text passes and spaces are kept.
 */
const text = (most: number) => z.string().max(most);
/**
 * Both ends are included, and a fraction such as 2.5 is refused even inside the range.
 */
const whole = (least: number, most: number) => z.int().min(least).max(most);
/**
 * Fractions are allowed here, with both ends included.
 */
const between = (least: number, most: number) => z.number().min(least).max(most);
/**
 * Takes a limit pair such as those in RECEIPT_LIMITS, so the bounds are kept in one place.
 */
const within = ({ min, max }: { readonly min: number; readonly max: number }) => whole(min, max);
/**
 * Nothing is converted: 1 or "true" is refused.
 */
const yesNo = z.boolean();

/** A stored picture's path, or its data URL once the business shares it. */
const picture = z
  .string()
  .refine((value) => value.length <= 500 || isPictureAddress(value))
  .nullable();

/**
 * Given a list, z.literal accepts any one of its values, so numbers such as 58 stay numbers.
 */
const paperSize = z.literal(PAPER_SIZES);

/** A partial update of the settings. Unknown keys are refused, not dropped. */
export function settingsPatch() {
  // The satisfies clause makes the compiler insist on an entry for every key of SettingsPatch and
  // refuse extra ones, so a new setting has to be added here too. partialRecord is needed for
  // approval_workflows and modules: with enum keys, z.record would demand every key, and a patch
  // with only modules.pos would fail.
  return z
    .strictObject({
      onboarded: yesNo,
      business_name: shortText,
      business_type: z.enum(BUSINESS_TYPES),
      extra_business_types: z.array(z.enum(BUSINESS_TYPES)).max(BUSINESS_TYPES.length),
      currency: z.string().trim().min(2).max(5),
      currency_symbol: text(6),
      locale: text(20),
      language: languageCode,
      document_language: z.literal('').or(languageCode),
      custom_languages: z.array(customLanguage).max(40),
      timezone: text(64).refine(isTimeZone, 'Choose a time zone from the list'),
      approval_workflows: z.partialRecord(z.enum(APPROVAL_AREAS), approvalWorkflow()),
      decimal_places: whole(0, 4),
      tax_inclusive_pricing: yesNo,
      default_tax_rate_id: id.nullable(),
      receipt: receiptSettingsPatch(),
      documents: documentPrintingPatch(),
      pos: posSettingsPatch(),
      modules: z.partialRecord(z.enum(MODULE_KEYS), yesNo),
      backup: section({
        enabled: yesNo,
        hour: whole(0, 23),
        keep: whole(1, 365),
        // From the program's own folder, a relative path would lead somewhere that nobody looks.
        directory: text(500)
          .nullable()
          .refine((folder) => !folder || isAbsolute(folder), 'Enter the whole path of the folder'),
        cloud: yesNo,
      }),
      sync: section({
        enabled: yesNo,
        server_url: text(300)
          .refine((url) => url === '' || isAllowedServiceUrl(url))
          .nullable(),
        interval_minutes: whole(1, 1440),
      }),
      loyalty: section({
        enabled: yesNo,
        points_per_currency_unit: between(0, 1000),
        redemption_value: money.min(0),
      }),
      shifts: section({ required: yesNo, require_authorization_above_difference: money.min(0) }),
      inventory: section({ count_approval_above: money.min(0), warehouses: yesNo }),
      stock_issuing: section({ enabled: yesNo, require_approval: yesNo, departments: departments() }),
      fashion: fashionSettings(),
      desktop: section({ close_to_tray: yesNo }),
      ai: section({
        consented_at: text(40).nullable(),
        consented_by: z.int().nullable(),
        consented_by_name: text(200).nullable(),
      }),
      security: section({
        idle_minutes: whole(0, MAX_IDLE_MINUTES),
        manager_idle_minutes: whole(0, MAX_IDLE_MINUTES),
        biometric_login: yesNo,
      }),
      checklists: section({ opening: checklist(), closing: checklist() }),
      currencies: section({ enabled: yesNo, list: z.array(otherCurrency()).max(10) }),
      numbering: z.record(text(40), numberingPatch()),
      update_channel: z.enum(UPDATE_CHANNELS),
      qr_ordering: section({
        enabled: yesNo,
        base_url: text(300).nullable(),
        poll_seconds: whole(10, 900),
        auto_accept: yesNo,
        instruction: text(200),
      }),
      appearance: section({
        theme: z.enum(THEMES),
        density: z.enum(DENSITIES),
        touch_mode: yesNo,
        animations: yesNo,
        press_effect: z.enum(PRESS_EFFECTS),
        show_shortcuts: yesNo,
        font: z.enum(FONT_KEYS),
        depth: between(0, 100),
        style: z.enum(SURFACE_STYLES),
      }),
      dashboard: dashboard(),
      branding: branding(),
      sound: section({
        enabled: yesNo,
        volume: whole(0, 100),
        cues: z.record(text(40), yesNo),
        // Any name: a newer version may know packs that this one doesn't.
        pack: z.string().min(1).max(40),
      }),
      notifications: notifications(),
      credit: credit(),
    } satisfies Record<keyof SettingsPatch, z.ZodType>)
    .partial();
}

/** A settings section: every field is optional, and unknown ones are refused. */
function section<Shape extends z.core.$ZodLooseShape>(shape: Shape) {
  // partial reaches one level down only. An object nested in the shape keeps its required fields
  // unless it is built with section as well.
  return z.strictObject(shape).partial();
}

/**
 * Works on an array schema and returns it with the check added, so callers can still chain
 * readonly after it.
 */
function eachOnce<Item extends z.ZodType>(list: z.ZodArray<Item>, message: string) {
  // A Set drops repeats: ['items', 'items'] leaves one entry against a length of two and is
  // refused. The comparison is exact, so it suits enum values; departments needs its own that
  // ignores case.
  return list.refine((items) => new Set(items).size === items.length, message);
}

/**
 * Lets the runtime's own time zone data decide, so no list has to be kept here.
 */
function isTimeZone(name: string): boolean {
  // The letter test below would refuse an empty name, so it is let through first.
  if (name === '') return true;
  // The constructor does the real check by throwing on an unknown zone. Once it returns, the
  // comparison with undefined is true.
  try {
    // Intl would also accept an offset such as +01:00, which has no daylight saving time.
    return /^[a-z]/i.test(name) && new Intl.DateTimeFormat('en', { timeZone: name }) !== undefined;
  } catch {
    // "Mars/Base" ends here: it starts with a letter, but Intl throws a RangeError for it. Without
    // the catch, that error would escape from the parse instead of becoming an issue.
    return false;
  }
}

/**
 * The four fields are required together, unlike those of a section. The name is trimmed before its
 * length is tested, so one made of spaces is refused.
 */
export function approvalLevel() {
  return z.strictObject({
    name: z.string().trim().min(1, 'Give every level a name').max(60),
    role_codes: z.array(text(60)).max(50).readonly(),
    permissions: z.array(text(80)).max(200).readonly(),
    min_amount: money.min(0),
  });
}

/**
 * A workflow has to arrive whole, because the rule that links enabled to levels needs both.
 * Switched off, it may have no levels; switched on with an empty list, it is refused.
 */
function approvalWorkflow() {
  return z
    .strictObject({
      enabled: yesNo,
      min_amount: money.min(0),
      distinct_approvers: yesNo,
      levels: z.array(approvalLevel()).max(10, 'Ten levels at most').readonly(),
    })
    .refine(({ enabled, levels }) => !enabled || levels.length > 0, {
      message: 'A workflow that is switched on needs at least one level',
    });
}

/**
 * Holds the fields without the margin rule that spans them, so that saving and previewing can
 * share them. receiptSettingsPatch adds that rule, and unsavedReceipt goes without it.
 */
function receiptFields() {
  return section({
    header: text(300),
    footer: text(1000),
    address: text(300),
    phone: text(80),
    tax_id: text(60),
    logo_path: picture,
    show_logo: yesNo,
    show_tax_id: yesNo,
    show_cashier: yesNo,
    paper_width: paperSize,
    printer_profile_id: id.nullable(),
    auto_print: yesNo,
    copies: whole(1, 5),
    characters_per_line: whole(24, 96),
    cut_after_print: yesNo,
    open_drawer_after_print: yesNo,
    feed_lines: whole(0, 10),
    tax_display: z.enum(TAX_DISPLAYS),
    print_tax_inclusive: yesNo,
    extra_lines: z.array(text(200)).max(12).readonly(),
    design: z.enum(RECEIPT_DESIGNS),
    code: section({
      kind: z.enum(RECEIPT_CODE_KINDS),
      content: z.enum(RECEIPT_CODE_CONTENTS),
      text: text(300),
      caption: text(80),
      position: z.enum(RECEIPT_CODE_POSITIONS),
      size: z.enum(RECEIPT_CODE_SIZES),
    }),
    auto_send: section({ enabled: yesNo, channel: z.enum(RECEIPT_SEND_CHANNELS) }),
    layout: receiptLayoutPatch(),
  });
}

/** For a preview, which also shows numbers and margins that saving would refuse: the renderers keep them in range. */
export function unsavedReceipt() {
  // extend replaces the fields that section had made optional, so optional has to be stated again.
  // Without it, a preview would have to send all three numbers.
  const anyNumber = z.number().optional();
  // Nine copies pass here, for example, while the patch stops at five.
  return receiptFields().extend({ copies: anyNumber, characters_per_line: anyNumber, feed_lines: anyNumber });
}

function receiptSettingsPatch() {
  // The margins can be judged only together with the paper, so the rule sits on the whole receipt.
  // Each of the three values may be undefined, as a patch can leave out the paper width, the
  // layout or a part of it.
  return receiptFields().superRefine(({ paper_width, layout }, problems) => {
    const problem = receiptMarginProblem(paper_width, layout?.margins, layout?.printable_mm);
    // An empty result means that the margins fit.
    if (!problem) return;
    // The path is relative to the receipt, and Zod puts the outer keys in front:
    // receipt.layout.margins. The message is in English, while params keeps the key and its
    // values, such as a minimum of 30 on a 58 mm roll.
    problems.addIssue({
      code: 'custom',
      path: ['layout', 'margins'],
      message: englishOf(problem),
      params: problem,
    });
  });
}

function receiptLayoutPatch() {
  // Ten times the value must be a whole number. For 2.25 that gives 22.5, which is 0.5 away from
  // 23 and refused. The small tolerance forgives floating-point noise: 0.1 + 0.2 gives slightly
  // more than 3 and still passes.
  const tenths = (least: number, most: number) =>
    between(least, most).refine(
      (value) => Math.abs(value * 10 - Math.round(value * 10)) < 1e-9,
      'Use at most one decimal place',
    );
  // One range serves the four edges whatever the paper is. Whether left and right leave enough
  // room on it is decided in receiptSettingsPatch.
  const edge = tenths(RECEIPT_LIMITS.margin_sheet.min, RECEIPT_LIMITS.margin_sheet.max);
  const once = 'Each part can be listed only once';
  // The caps on order and hidden equal the number of known parts, and a shorter list is accepted.
  // printable_mm runs from the smallest value for the 58 roll to the largest for the 80 roll,
  // because the paper width isn't known at this level. A null is accepted for it too.
  return section({
    font: z.enum(RECEIPT_FONTS),
    weight: z.enum(['regular', 'bold']),
    font_scale: within(RECEIPT_LIMITS.font_scale),
    dpi: within(RECEIPT_LIMITS.dpi),
    margins: section({ top: edge, right: edge, bottom: edge, left: edge }),
    spacing: within(RECEIPT_LIMITS.spacing),
    order: eachOnce(z.array(z.enum(RECEIPT_BLOCKS)).max(RECEIPT_BLOCKS.length), once).readonly(),
    hidden: eachOnce(z.array(z.enum(RECEIPT_ELEMENTS)).max(RECEIPT_ELEMENTS.length), once).readonly(),
    printable_mm: tenths(RECEIPT_LIMITS.printable_58.min, RECEIPT_LIMITS.printable_80.max).nullable(),
    logo_scale: within(RECEIPT_LIMITS.logo_scale),
    header_align: z.enum(['center', 'start']),
  });
}

/**
 * Accepts one of two words or a size from PAPER_SIZES, so the result is either text or a size
 * value.
 */
export function documentPaperChoice() {
  return z.enum(['receipt', 'printer']).or(paperSize);
}

function documentPrintingPatch() {
  // Parsing leaves no state in a schema, so one instance can serve all the document kinds.
  const paper = documentPaperChoice();
  return section({
    kitchen: paper,
    service: paper,
    shift: paper,
    invoice: paper,
    stock_issue: paper,
    fashion: paper,
  });
}

function posSettingsPatch() {
  // customer_display is a strict object and not a section, so its four fields go together: sending
  // mode and both times without media is refused. Only a media entry's name may be left out.
  return section({
    show_tiles: yesNo,
    tile_size: z.enum(TILE_SIZES),
    allow_negative_stock: yesNo,
    require_customer: yesNo,
    default_payment_method_id: id.nullable(),
    open_drawer_on_cash: yesNo,
    quick_cash_amounts: z.array(money.min(0)).max(12),
    barcode_prefix: text(4).nullable(),
    price_embedded_barcodes: yesNo,
    till_layout: z.enum(TILL_LAYOUTS),
    show_brands: yesNo,
    colour_by_category: yesNo,
    colourful_buttons: yesNo,
    customer_display: z.strictObject({
      mode: z.enum(['transaction', 'mirror']),
      idle_seconds: whole(0, 3600),
      slide_seconds: whole(2, 120),
      media: z
        .array(
          z.strictObject({
            path: z.string().min(1).max(500),
            kind: z.enum(['image', 'video']),
            name: text(200).optional(),
          }),
        )
        .max(30),
    }),
  });
}

/**
 * Names are trimmed first and then compared in lower case, so "Bar" and " bar " count as the same
 * department. The parsed names keep their own capitals.
 */
function departments() {
  return z
    .array(z.string().trim().min(1, 'Give every department a name').max(60))
    .max(30, 'Thirty departments at most')
    .refine(
      (names) => new Set(names.map((name) => name.toLowerCase())).size === names.length,
      'Each department is listed once',
    );
}

/** The first seven are also the answers of a fashion house's set-up. */
export function fashionAnswers() {
  // The subtype keys are taken from FASHION_SUBTYPES, so a subtype added there is accepted here at
  // once. hours is either absent or complete, with open, close and days.
  return section({
    subtypes: z.array(z.enum(FASHION_SUBTYPES.map(({ key }) => key))).max(FASHION_SUBTYPES.length),
    unit: z.enum(['in', 'cm']),
    deposit_percent: pct,
    pickup_requires_balance: yesNo,
    hours: z.object({ open: hhmm, close: hhmm, days: z.array(whole(0, 6)).max(7) }),
    pay_model: z.enum(FASHION_PAY_MODELS),
    messaging: z.enum(FASHION_MESSAGING),
  });
}

function fashionSettings() {
  // Both texts are trimmed before their length is tested, so a stage needs a code and a label that
  // aren't blank.
  const stage = z.object({
    code: z.string().trim().min(1).max(40),
    label: z.string().trim().min(1).max(60),
  });
  // extend wants plain fields, hence the shape. Those fields were already made optional by
  // section, and unknown keys stay refused because fashionAnswers is strict.
  return fashionAnswers().extend(
    section({
      stages: z.array(stage).min(2).max(30),
      at_risk_hours: whole(1, 720),
      remeasure_months: whole(1, 60),
      express_surcharge_percent: pct,
      rush_surcharge_percent: pct,
      cancellation_keep_percent: pct,
      alteration_warranty_days: whole(0, 365),
      uncollected_after_days: whole(1, 365),
      storage_fee_after_days: whole(0, 365),
      storage_fee_per_day: money.min(0),
      overhead_percent: pct,
      target_margin_percent: between(0, 95),
    }).shape,
  );
}

function checklist() {
  // Blank entries are refused after trimming, but an empty list is accepted.
  return z.array(z.string().trim().min(1).max(160)).max(30);
}

function otherCurrency() {
  // The code is trimmed and upper-cased before the pattern is tested, so " usd " is accepted and
  // comes out as "USD". A rate of zero is refused, since positive excludes it.
  return z.object({
    code: z
      .string()
      .trim()
      .toUpperCase()
      .regex(/^[A-Z]{3}$/, 'Use a three-letter currency code'),
    symbol: z.string().trim().min(1).max(5),
    rate: z.number().positive().max(1_000_000),
  });
}

function numberingPatch() {
  // Each numbering entry is partial too, so a prefix can be changed without sending the padding.
  return section({ prefix: text(12), padding: whole(1, 12), yearly: yesNo });
}

function dashboard() {
  const period = z.enum(DASHBOARD_PERIODS);
  // The rule needs both fields and passes when either is missing. With periods of 7 and 30 and a
  // default of "today", the issue is placed on default_period rather than on the whole section.
  return section({
    live: yesNo,
    refresh_seconds: whole(10, 3600),
    on_change: yesNo,
    pause_when_hidden: yesNo,
    default_period: period,
    periods: z.array(period).min(1, 'Offer at least one period').max(DASHBOARD_PERIODS.length),
    allow_custom: yesNo,
    layouts: z.record(text(60), z.array(text(60)).max(40)),
  }).refine(
    ({ periods, default_period }) => !periods || !default_period || periods.includes(default_period),
    {
      path: ['default_period'],
      message: 'The period the dashboard opens on must be one of those offered',
    },
  );
}

function branding() {
  // Upper and lower case digits both pass, but the short form #fff doesn't. null is accepted as
  // well.
  const colour = z
    .string()
    .trim()
    .regex(/^#[0-9a-f]{6}$/i, 'Use a six-digit hex colour, for example #4f46e5')
    .nullable();
  // The light and dark palettes share this schema, and each may name just some of its colours.
  const palette = section({ accent: colour, bg: colour, surface: colour, ink: colour });
  return section({
    logo_path: picture,
    logo_dark_path: picture,
    show_on_login: yesNo,
    show_on_header: yesNo,
    show_on_receipt: yesNo,
    show_on_reports: yesNo,
    palette_mode: z.enum(PALETTE_MODES),
    preset: text(40).nullable(),
    use_custom_palette: yesNo,
    light: palette,
    dark: palette,
    sign_in: signIn(),
  });
}

function signIn() {
  // Unlike the colours in branding, these aren't trimmed, and null is accepted only where nullable
  // is added. overlay_colour therefore needs a real colour whenever it is sent.
  const colour = z.string().regex(/^#[0-9a-f]{6}$/i);
  // For media held as ordinary paths: a long data URL, which picture may accept, doesn't fit here.
  const path = text(500).nullable();
  // A single screen may say "default", where the general layout says "platform"; the other choices
  // are the same.
  const screen = z.enum(['default', ...LAYOUTS]);
  // A link must start with http, https, mailto or tel, so "javascript:alert(1)" is refused. The
  // video address is stricter and has to be https. The overlay's opacity ends at 0.95, so it can't
  // be set fully opaque.
  return section({
    layout: z.enum(['platform', ...LAYOUTS]),
    image_path: picture,
    image_side: z.enum(['start', 'end']),
    captions: z.array(z.strictObject({ title: text(80), body: text(200) })).max(8),
    caption_seconds: between(0, 60),
    media: z.enum(MEDIA),
    image_small_path: path,
    image_fit: z.enum(['cover', 'contain']),
    focal_x: between(0, 100),
    focal_y: between(0, 100),
    slides: z.array(z.strictObject({ path: z.string().min(1).max(500), small: path.optional() })).max(8),
    transition: z.enum(['fade', 'slide']),
    show_dots: yesNo,
    show_arrows: yesNo,
    video_path: path,
    video_url: z
      .url({ protocol: /^https$/ })
      .max(500)
      .nullable(),
    poster_path: path,
    video_on_mobile: yesNo,
    colour_from: colour.nullable(),
    colour_to: colour.nullable(),
    pattern: z.enum(PATTERNS),
    overlay_colour: colour,
    overlay_opacity: between(0, 0.95),
    form_position: z.enum(FORM_POSITIONS),
    glass: yesNo,
    mobile: z.enum(['banner', 'hide']),
    logo_position: z.enum(LOGO_POSITIONS),
    headline: text(80),
    tagline: text(160),
    links: z
      .array(
        z.strictObject({
          label: z.string().min(1).max(40),
          url: text(500).regex(/^(https?|mailto|tel):/i),
        }),
      )
      .max(4),
    language_switch: yesNo,
    screens: section({ login: screen, workspace: screen }),
  });
}

function notifications() {
  // Both waits are in minutes: a retry may take up to a day (1,440), and the span for duplicates
  // may be anything from zero to a week (10,080).
  return section({
    events: z.record(text(60), yesNo),
    retry_minutes: whole(1, 1440),
    dedupe_minutes: whole(0, 10_080),
    email: section({ enabled: yesNo, recipients: recipientAddresses }),
    whatsapp: section({ enabled: yesNo, numbers: recipientNumbers }),
  });
}

function credit() {
  // The leading zero of the hour is optional: "7:05" and "07:05" both pass, while "24:00" is
  // refused.
  const time = z.string().regex(/^([01]?\d|2[0-3]):[0-5]\d$/, 'Use a time in HH:MM format');
  // reminders is a section of its own, so one reminder field can change without the others.
  return section({
    allow: yesNo,
    default_terms_days: whole(0, 365),
    reminders: section({
      enabled: yesNo,
      channels: z.array(z.enum(['email', 'sms'])).max(2),
      days_before: whole(0, 60),
      on_due: yesNo,
      every_days_after: whole(0, 90),
      max_count: whole(0, 20),
      quiet_start: time,
      quiet_end: time,
      email_subject: text(200),
      email_body: text(2000),
      sms_body: text(480),
    }),
  });
}
