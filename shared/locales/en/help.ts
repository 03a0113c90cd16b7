/**
 * Wording for the help screen, with one tab for the guide and one for asking support. The guide's
 * topics live in guide.ts under “help.topic.”, and the catalogue spreads them after these, so a
 * key used in both would take the guide's text. Several texts describe behaviour: that a request
 * is first written down on this machine, that the version and screen are attached, that Ctrl K
 * reaches every screen. Whoever changes one of those has to change its sentence here as well.
 */
export const help = {
  'help.title': 'Help',
  'help.tab.guide': 'How it works',
  'help.tab.support': 'Ask for help',
  'help.search': 'What are you trying to do?',
  'help.empty.title': 'Nothing here about that',
  'help.manual': 'Open the user manual',
  'help.support.area': 'What sort of problem',
  'help.support.subject': 'In a few words',
  'help.support.contact': 'How to reach you',
  'help.support.contact_hint': 'Optional — a phone number or an email address.',
  'help.support.send': 'Send to support',
  'help.support.sent': 'Sent · {reference}',
  'help.support.failed': 'Could not send that',
  'help.empty.message': 'Try fewer words, or ask for help on the other tab and somebody will answer.',
  'help.keys_note':
    'The keys the till answers to are printed on its own buttons, and Ctrl K reaches every screen by name.',
  'help.manual_hint':
    'Every feature, where to find it and how to use it, step by step. Opens the Zorvaline web site.',
  'help.support.intro':
    'This goes to whoever runs the system for you. It is written down on this machine first, so it survives a shop with no connection and goes out as soon as there is one.',
  'help.support.subject_placeholder': 'The receipt printer stopped after the upgrade',
  'help.support.body': 'What happened',
  'help.support.body_hint':
    'What you did, what you expected, and what it did instead. The version and the screen you were on are attached for you.',
  'help.support.sent_body':
    'Whoever runs this system has it, on the bell here and by email where that is set up.',
  'help.area.broken': 'Something is broken',
  'help.area.cannot': 'I cannot do what I need',
  'help.area.figure': 'A figure looks wrong',
  'help.area.hardware': 'Printing or hardware',
  'help.area.other': 'Something else',
} as const;
