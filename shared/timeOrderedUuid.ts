/**
 * A uuid of version 7, which browsers can't make yet. Random ones would each read and write a page of their own in the
 * index that holds them: a seek of the disk for every sale.
 */
export function timeOrderedUuid(): string {
  const time = Date.now().toString(16).padStart(12, '0');
  return `${time.slice(0, 8)}-${time.slice(8)}-7${crypto.randomUUID().slice(15)}`;
}
