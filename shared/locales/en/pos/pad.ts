/**
 * English texts for the on-screen pad on which amounts are entered, including the switch to the
 * device's own keyboard.
 */
export const posPad = {
  'pos.pad.backspace': 'Backspace',
  'pos.pad.device_keyboard': 'Use the keyboard',
  'pos.pad.type_amount': 'Type the amount',
} as const;
