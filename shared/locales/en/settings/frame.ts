/**
 * Texts for the frame around the settings sections: the heading, the search box and its results.
 * The message for no match repeats what was typed.
 */
export const settingsFrame = {
  'settings.title': 'Settings',
  'settings.description': 'How the business works, and this computer in it.',
  'settings.sections_label': 'Sections of the settings',
  'settings.search': 'Find a setting…',
  'settings.matching': 'Matching settings',
  'settings.no_match': 'No setting matches “{query}”.',
  'settings.region.currently_saved': 'Saved now',
} as const;
