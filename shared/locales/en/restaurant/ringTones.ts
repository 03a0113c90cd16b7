/**
 * Names of the ring tones for stations. The last part of each key is the tone's identifier, and
 * the text may change freely.
 */
export const ringTones = {
  'settings.stations.tone.bell': 'Bell',
  'settings.stations.tone.chime': 'Chime',
  'settings.stations.tone.buzzer': 'Buzzer',
  'settings.stations.tone.alarm': 'Alarm',
} as const;
