/*
 * Draws the avatar button of the signed-in person and the panel behind it: branch, outlet, own
 * settings, help and signing out. `open` governs the panel, and an effect tied to it sets the
 * focus and the listeners that close it. A change of branch or outlet goes from a `Place` through
 * `switchTo`, the caller's `onSwitch` and `change`, which marks the place as busy, runs the
 * request and reports a failure. Other entries close the panel first and then act.
 */
import {
  ArrowLeftRight,
  Camera,
  Check,
  FolderOpen,
  Info,
  Languages,
  LifeBuoy,
  LoaderCircle,
  LogOut,
  MapPin,
  Settings,
  UserRound,
} from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';

import type { HelpEntry } from '../../../bridge/pos.ts';
import type { BootstrapPayload } from '../../../main/services/app/records.ts';
import { languageInfo } from '../../../shared/i18n/languages.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { signOutOfWorkspace, useWorkspace } from '../../core/workspace.ts';
import { switchBranch, useComputerBranch } from '../../features/staff/index.ts';
import {
  Avatar,
  classes,
  Icon,
  type IconType,
  moveWithArrows,
  Popup,
  useAttempt,
  useToast,
} from '../../kit/index.ts';
import { LanguagePicker } from './LanguagePicker.tsx';
import { switchOutlet } from './outlets.ts';
import './accountMenu.css';

export type AccountMenuProps = {
  session: SessionUser;
  /**
   * May hold branches where this person does not work; they are filtered by `branch_ids` before
   * they are offered.
   */
  branches: BootstrapPayload['branches'];
  /**
   * Merely shows or hides the settings entry.
   */
  canSettings: boolean;
  /**
   * The path may carry a fragment, as in `/account#photo`.
   */
  onNavigate: (path: string) => void;
  onLogout: () => void;
  /** For a page that loses something in another branch or outlet: it asks first, and may leave the step out. */
  onSwitch?: (step: () => Promise<void>) => Promise<void>;
};

/** Who is signed in and where, with everything that concerns this person alone. */
export function AccountMenu(props: AccountMenuProps) {
  // Without an `onSwitch` the step runs straight away.
  const { session, branches, canSettings, onNavigate, onLogout, onSwitch = (step) => step() } = props;
  const translator = useT();
  const { t, lang } = translator;
  const toast = useToast();
  const { attempt } = useAttempt();
  const { workspace } = useWorkspace();
  const root = useRef<HTMLSpanElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  // The place being switched to, as `branch 3` or `outlet 3`: the prefix keeps a branch and an
  // outlet with the same id apart. Null when no switch is running.
  const [switching, setSwitching] = useState<string | null>(null);
  const [choosingLanguage, setChoosingLanguage] = useState(false);

  // Runs on opening, and its cleanup on closing or unmounting, so a closed menu leaves no
  // listeners on the document.
  useEffect(() => {
    if (!open) return;
    // Disabled buttons cannot take the focus, so the first enabled one gets it.
    panel.current?.querySelector<HTMLElement>('button:enabled')?.focus();
    const outside = ({ target }: Event) => {
      // `root` includes the trigger. A press on it is left to its own `onClick`; closing here as
      // well would make that click open the menu again.
      if (target instanceof Node && !root.current?.contains(target)) setOpen(false);
    };
    document.addEventListener('mousedown', outside);
    // Closes the panel too when the focus leaves by keyboard, which no mousedown would tell.
    document.addEventListener('focusin', outside);
    return () => {
      document.removeEventListener('mousedown', outside);
      document.removeEventListener('focusin', outside);
    };
  }, [open]);

  // For closings after which the person stays here: the focused button vanishes with the panel,
  // and the focus would be lost.
  function closeToTrigger() {
    setOpen(false);
    trigger.current?.focus();
  }

  // Sits on the outer element, so it serves the closed trigger and the open panel alike. An Escape
  // while the menu is closed passes untouched.
  function onKeyDown(event: KeyboardEvent) {
    if (open && event.key === 'Escape') {
      // The Escape is used up here; listeners that come later for the same native event must not
      // close something else with it.
      event.nativeEvent.stopImmediatePropagation();
      closeToTrigger();
    } else if (open) {
      moveWithArrows(event, panel.current);
    } else if (event.key === 'ArrowDown') {
      // Keeps the page from scrolling under the opening panel.
      event.preventDefault();
      setOpen(true);
    }
  }

  // Choosing the place where one already is just closes the panel, without a request. Otherwise
  // `onSwitch` decides whether `change` runs at all; if it leaves the step out, the panel stays
  // open and nothing is marked busy.
  async function switchTo(place: string, current: boolean, request: () => Promise<void>) {
    if (current) closeToTrigger();
    else await onSwitch(() => change(place, request));
  }

  // On success the panel closes and the focus returns to the trigger. On failure the panel stays
  // open under the message, so another place can be chosen.
  async function change(place: string, request: () => Promise<void>) {
    setSwitching(place);
    try {
      await request();
      closeToTrigger();
    } catch (failure) {
      toast.push({
        title: t('shell.account.could_not_switch'),
        body: errorMessage(failure),
        level: 'error',
      });
    } finally {
      // Runs after a failure as well; otherwise every place would stay disabled.
      setSwitching(null);
    }
  }

  // Asks for the cash shift before and after the switch, and warns if there was one and now there
  // is none. A refusal of `switchBranch` skips the warning and ends up in the `catch` of `change`.
  async function changeBranch(branch_id: number) {
    // Taken once, so both questions go by the permissions held before the switch.
    const { can } = useApp.getState();
    // Whoever may not handle shifts is not asked about, and a failed call counts as no shift: this
    // question must not stop the switch.
    const hasShift = async () =>
      can('cash.shift') && (await call('cash.currentShift').catch(() => null))?.shift != null;
    const hadShift = await hasShift();
    await switchBranch(branch_id);
    // Its cash would be counted in both branches.
    if (hadShift && !(await hasShift())) {
      // `branch` is the one from the render in which the person clicked, so the message names the
      // branch left behind, where the shift is still open.
      toast.push({
        title: t('shell.account.shift_open_title', { branch: branch?.name ?? '' }),
        body: t('shell.account.shift_open'),
        level: 'warning',
      });
    }
  }

  // The entry goes to the desktop bridge. Where the bridge has no `help`, the whole group is not
  // drawn.
  function help(entry: HelpEntry) {
    closeToTrigger();
    window.pos.help?.(entry);
  }

  // Leaves the focus alone, unlike `closeToTrigger`, because another page is about to open.
  function go(path: string) {
    setOpen(false);
    onNavigate(path);
  }

  // The first role stands for all of them. Without one, the panel shows a general word for a user.
  const role = session.roles[0];
  // A main till of an older version sends no names.
  const name = session.role_names?.[0] ?? titleCase(role);
  // Undefined if the session's branch is not in the list; the panel then leaves out its name and
  // the offer to move the computer.
  const branch = branches.find(({ id }) => id === session.branch_id);
  // Two or more are needed before the group appears, since a single branch leaves nothing to
  // choose.
  const ownBranches = branches.filter(({ id }) => session.branch_ids.includes(id));
  const custom = useApp((app) => app.settings?.custom_languages);
  const language = languageInfo(lang, custom).native;
  // A session without outlets is treated as an empty list, which hides that group.
  const outlets = session.outlets ?? [];
  // Compared with the session's branch: if they differ, the branch group also offers to record
  // that the computer now stands here.
  const computerBranch = useComputerBranch();

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: takes the arrow keys for the button and its panel
    <span className="account" ref={root} onKeyDown={onKeyDown}>
      <button
        ref={trigger}
        type="button"
        className="account-trigger"
        title={session.full_name}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <Avatar name={session.full_name} path={session.avatar_path} size={32} decorative />
        <span className="visually-hidden">{t('shell.account.label')}</span>
      </button>
      {open && (
        <Popup anchor={root} align="end" className="account-popup">
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form */}
          <div ref={panel} role="group" aria-label={t('shell.account.panel')}>
            <div className="account-person">
              <Avatar name={session.full_name} path={session.avatar_path} size={44} decorative />
              <div>
                <strong>{session.full_name}</strong>
                <small>{role ? roleName(translator, { code: role, name }) : t('shell.account.user')}</small>
                {branch && <small>{branch.name}</small>}
              </div>
            </div>
            {ownBranches.length > 1 && (
              <Places label={t('shell.account.switch_branch')} title={t('shell.account.branch')}>
                {ownBranches.map(({ id, name }) => (
                  <Place
                    key={id}
                    name={name}
                    current={id === session.branch_id}
                    busy={switching === `branch ${id}`}
                    disabled={switching !== null}
                    onChoose={() =>
                      switchTo(`branch ${id}`, id === session.branch_id, () => changeBranch(id))
                    }
                  />
                ))}
                {branch && computerBranch && computerBranch !== branch.id && (
                  <Item
                    icon={MapPin}
                    onClick={() =>
                      attempt(() => switchBranch(branch.id, { stands_here: true }), {
                        failed: t('shell.account.could_not_switch'),
                      })
                    }
                  >
                    {t('shell.account.computer_moved', { branch: branch.name })}
                  </Item>
                )}
              </Places>
            )}
            {outlets.length > 1 && (
              <Places label={t('shell.outlets.switch')} title={t('shell.outlets.title')}>
                {outlets.map(({ id, name }) => (
                  <Place
                    key={id}
                    name={name}
                    current={id === session.outlet_id}
                    busy={switching === `outlet ${id}`}
                    disabled={switching !== null}
                    onChoose={() =>
                      switchTo(`outlet ${id}`, id === session.outlet_id, () => switchOutlet(id))
                    }
                  />
                ))}
              </Places>
            )}
            <div className="account-group">
              <Item icon={UserRound} onClick={() => go('/account')}>
                {t('shell.account.my_sign_in')}
              </Item>
              {canSettings && (
                <Item icon={Settings} onClick={() => go('/settings')}>
                  {t('shell.account.settings')}
                </Item>
              )}
              <Item icon={Camera} onClick={() => go('/account#photo')}>
                {t('shell.account.change_photo')}
              </Item>
              <Item
                icon={Languages}
                onClick={() => {
                  // The focus goes back to the trigger before the picker opens. The picker is
                  // drawn outside the panel's condition, so closing the panel does not take it
                  // away.
                  closeToTrigger();
                  setChoosingLanguage(true);
                }}
              >
                {t('shell.account.language', { language })}
              </Item>
            </div>
            {window.pos.help && (
              <div className="account-group">
                <Item icon={LifeBuoy} onClick={() => help('reportProblem')}>
                  {t('shell.native.menu_report_problem')}
                </Item>
                <Item icon={FolderOpen} onClick={() => help('openLogFolder')}>
                  {t('shell.native.menu_open_logs')}
                </Item>
                <Item icon={Info} onClick={() => help('about')}>
                  {t('shell.native.menu_about', { name: 'Zorvaline' })}
                </Item>
              </div>
            )}
            <div className="account-group">
              <Item
                icon={LogOut}
                danger
                onClick={() => {
                  // The caller does the signing out, and the menu just gets out of the way.
                  setOpen(false);
                  onLogout();
                }}
              >
                {t('shell.account.sign_out')}
              </Item>
              {workspace && (
                <Item
                  icon={ArrowLeftRight}
                  onClick={() => {
                    // This leaves the whole workspace rather than the person's session, and is
                    // offered only when there is one. Here the menu makes the call itself, with a
                    // message for failure.
                    setOpen(false);
                    void attempt(signOutOfWorkspace, { failed: t('auth.workspace.switch') });
                  }}
                >
                  {t('auth.workspace.sign_out_business', {
                    business: workspace.business_name || workspace.email || '',
                  })}
                </Item>
              )}
            </div>
          </div>
        </Popup>
      )}
      <LanguagePicker open={choosingLanguage} onClose={() => setChoosingLanguage(false)} />
    </span>
  );
}

/**
 * Assistive technology reads `label`, which names the action, while the heading on screen shows
 * the shorter `title`.
 */
function Places({ label, title, children }: { label: string; title: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form
    <div className="account-group" role="group" aria-label={label}>
      <h3>{title}</h3>
      {children}
    </div>
  );
}

type PlaceProps = {
  name: string;
  current: boolean;
  /**
   * The switch under way leads to this place.
   */
  busy: boolean;
  /**
   * Some switch is under way, perhaps to another place: a second one must not start before it
   * ends.
   */
  disabled: boolean;
  onChoose: () => void;
};

/**
 * While busy, the spinner takes the place of the check mark. `aria-current` is undefined rather
 * than false, so that the attribute is left out.
 */
function Place({ name, current, busy, disabled, onChoose }: PlaceProps) {
  return (
    <button
      type="button"
      className="popup-row"
      aria-current={current || undefined}
      disabled={disabled}
      onClick={onChoose}
    >
      <span className="popup-text">{name}</span>
      {busy ? <Icon icon={LoaderCircle} className="spin" /> : current && <Icon icon={Check} />}
    </button>
  );
}

type ItemProps = { icon: IconType; danger?: boolean; onClick: () => void; children: ReactNode };

/**
 * A plain row of the panel, for actions rather than places; `danger` merely adds a class.
 */
function Item({ icon, danger, onClick, children }: ItemProps) {
  return (
    <button type="button" className={classes('popup-row', danger && 'danger')} onClick={onClick}>
      <Icon icon={icon} />
      {children}
    </button>
  );
}
