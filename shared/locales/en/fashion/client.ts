/**
 * Wording for finding, changing or adding a client; {name} fills the last.
 */
export const fashionClient = {
  'fashion.client.change': 'Change',
  'fashion.client.find': 'Find a client by name, phone or code…',
  'fashion.client.list': 'Clients found',
  'fashion.client.create': 'Add “{name}” as a new client',
} as const;
