/**
 * Texts for the installed version and the state of its updates, from checking through available,
 * deferred and downloading to ready. Those last four name the {version} concerned. "Not checked
 * yet" serves where there is no time to fill into "Last checked {when}".
 */
export const settingsBusiness = {
  'settings.business.update_checking': 'Checking for updates…',
  'settings.business.update_unsupported': 'This copy is not updated automatically',
  'settings.business.update_check_failed': 'Could not check for updates right now',
  'settings.business.up_to_date': 'Up to date',
  'settings.business.update_ready': 'Version {version} is downloaded and ready to install',
  'settings.business.update_downloading': 'Downloading version {version}',
  'settings.business.update_deferred': 'Version {version} downloads after hours',
  'settings.business.update_available': 'Version {version} is available',
  'settings.business.installed_version': 'Installed version',
  'settings.business.last_checked': 'Last checked {when}',
  'settings.business.never_checked': 'Not checked yet',
  'settings.business.check_updates': 'Check for updates',
} as const;
