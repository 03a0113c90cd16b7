/*
 * Puts an icon with an open and a quit entry in the system tray, and turns what a person chooses
 * there into calls on the request. First it finds out whether the platform has a tray, which
 * yields a function that shows the icon or undefined. On Linux that function stores the request
 * and registers a name on the session bus; the panel then calls back for the icon, the menu and
 * each click. On Windows a PowerShell child draws the icon and reports choices as words on its
 * output.
 */
import { spawn } from 'node:child_process';
import { type BusCall, type BusReply, type BusValue, callBus, openSessionBus, Variant } from './dbus.ts';
import { quoteForPowershell } from './run.ts';

export interface TrayRequest {
  /** A PNG file. */
  icon: string;
  name: string;
  labels: { open: string; quit: string };
  open(): void;
  quit(): void;
}

/**
 * Returns at once and reports no failure: both implementations swallow errors, so the icon may
 * simply not appear.
 */
export type ShowTray = (request: TrayRequest) => void;

/** What shows an icon in the system's tray; undefined where the desktop has none. */
export async function findTray(): Promise<ShowTray | undefined> {
  if (process.platform === 'win32') return showWindowsTray;
  if (process.platform !== 'linux') return undefined;
  // A desktop without a reachable session bus counts as one without a tray.
  return findLinuxTray().catch(() => undefined);
}

const WATCHER = 'org.kde.StatusNotifierWatcher';
const ITEM = 'org.kde.StatusNotifierItem';
const MENU = 'com.canonical.dbusmenu';

/** The desktop's panel asks this process for the icon and its menu, over the session's message bus. */
async function findLinuxTray(): Promise<ShowTray | undefined> {
  let shown: TrayRequest | undefined;
  // Until a request is stored the handler gives undefined, so calls that come before the icon is
  // shown get no answer from here.
  const bus = await openSessionBus((call) => shown && answerPanel(shown, call));
  const [present] = await callBus(bus, 'NameHasOwner', 's', [WATCHER]);
  if (!present) {
    bus.close();
    return undefined;
  }
  return (request) => {
    // Stored before registering, because the panel may ask for the properties as soon as it knows
    // the name.
    shown = request;
    // The process id keeps the name unique on the bus: process 4321 gets
    // org.kde.StatusNotifierItem-4321-1.
    const name = `${ITEM}-${process.pid}-1`;
    const register = {
      path: '/StatusNotifierWatcher',
      interface: WATCHER,
      member: 'RegisterStatusNotifierItem',
      body: [name],
    };
    // The name must be owned before the watcher hears of it, or the panel would look up a name
    // that leads nowhere.
    callBus(bus, 'RequestName', 'su', [name, 0])
      .then(() => bus.call(WATCHER, register, 's'))
      .catch(() => {});
  };
}

const text = (value: string) => new Variant('s', value);
/**
 * These ids go out in the menu and come back in its click events; 2 is the separator between them.
 */
const OPEN = 1;
const QUIT = 3;

function answerPanel(tray: TrayRequest, { interface: face, member, body }: BusCall): BusReply {
  if (face === 'org.freedesktop.DBus.Properties') {
    const properties = body[0] === ITEM ? describeItem(tray) : body[0] === MENU ? MENU_PROPERTIES : {};
    if (member === 'GetAll') return { type: 'a{sv}', body: [Object.entries(properties)] };
    // Searching the entries finds own properties only, so a name such as "constructor" matches
    // nothing.
    const wanted = Object.entries(properties).find(([name]) => name === body[1])?.[1];
    return member === 'Get' && wanted ? { type: 'v', body: [wanted] } : undefined;
  }
  if (face === ITEM) {
    if (member === 'Activate') tray.open();
    return { type: '', body: [] };
  }
  if (face !== MENU) return undefined;
  const entries = describeMenu(tray);
  switch (member) {
    case 'GetLayout': {
      // The children are typed "av", so each one needs its own Variant; the empty list says that
      // it has no submenu.
      const children = entries.map(([id, details]) => new Variant('(ia{sv}av)', [id, details, []]));
      const root = [0, [['children-display', text('submenu')]], children] satisfies BusValue;
      return { type: 'u(ia{sv}av)', body: [1, root] };
    }
    case 'GetGroupProperties':
      return { type: 'a(ia{sv})', body: [entries] };
    case 'AboutToShow':
      return { type: 'b', body: [false] };
    case 'Event':
      // A click on the quit entry arrives as id 3 with "clicked"; other ids and events such as
      // hovering are acknowledged without effect.
      if (body[1] === 'clicked' && body[0] === OPEN) tray.open();
      if (body[1] === 'clicked' && body[0] === QUIT) tray.quit();
      return { type: '', body: [] };
  }
  return undefined;
}

function describeItem({ icon, name }: TrayRequest): Record<string, Variant> {
  return {
    Category: text('ApplicationStatus'),
    Id: text('zorvaline'),
    Title: text(name),
    Status: text('Active'),
    IconName: text(icon),
    ToolTip: new Variant('(sa(iiay)ss)', ['', [], name, '']),
    ItemIsMenu: new Variant('b', false),
    Menu: new Variant('o', '/MenuBar'),
  };
}

const MENU_PROPERTIES = { Version: new Variant('u', 3), Status: text('normal'), TextDirection: text('ltr') };

function describeMenu({ labels }: TrayRequest): [number, [string, Variant][]][] {
  return [
    [OPEN, [['label', text(labels.open)]]],
    [2, [['type', text('separator')]]],
    [QUIT, [['label', text(labels.quit)]]],
  ];
}

/** A small script draws the icon and prints what was chosen; it ends with this process. */
function showWindowsTray({ icon, name, labels, open, quit }: TrayRequest): void {
  // Only `${` is filled in here; a plain `$icon` stays a PowerShell variable. `[void]` matters,
  // since a printed menu item would reach the output and be taken for a choice. The timer looks
  // for this process every two seconds, and hides the icon before exiting so that none is left
  // behind.
  const script = `
Add-Type -AssemblyName System.Windows.Forms,System.Drawing
$icon = New-Object System.Windows.Forms.NotifyIcon
$icon.Icon = [System.Drawing.Icon]::FromHandle((New-Object System.Drawing.Bitmap ${quoteForPowershell(icon)}).GetHicon())
$icon.Text = ${quoteForPowershell(name)}
$menu = New-Object System.Windows.Forms.ContextMenuStrip
$menu.Items.Add(${quoteForPowershell(labels.open)}).add_Click({ [Console]::Out.WriteLine('open') })
[void]$menu.Items.Add('-')
$menu.Items.Add(${quoteForPowershell(labels.quit)}).add_Click({ [Console]::Out.WriteLine('quit') })
$icon.ContextMenuStrip = $menu
$icon.add_MouseClick({ if ($_.Button -eq 'Left') { [Console]::Out.WriteLine('open') } })
$timer = New-Object System.Windows.Forms.Timer
$timer.Interval = 2000
$timer.add_Tick({ if (-not (Get-Process -Id ${process.pid} -ErrorAction SilentlyContinue)) {
  $icon.Visible = $false; [System.Windows.Forms.Application]::Exit() } })
$timer.Start()
$icon.Visible = $true
[System.Windows.Forms.Application]::Run()`;
  const child = spawn('powershell.exe', ['-NoProfile', '-ExecutionPolicy', 'Bypass', '-Command', script], {
    stdio: ['ignore', 'pipe', 'ignore'],
    windowsHide: true,
  });
  // Without a listener, a failed start of PowerShell would be thrown as an uncaught error.
  child.on('error', () => {});
  // Any output without "quit" opens, so the script must print nothing but its two words.
  child.stdout.on('data', (chosen) => (String(chosen).includes('quit') ? quit() : open()));
}
