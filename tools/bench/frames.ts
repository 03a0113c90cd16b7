/*
 * Counts the animation frames a page missed during some work, by recording the time of every frame
 * it did draw.
 */
import { ok } from 'node:assert';
import type { Page } from 'puppeteer-core';

const FRAME_MS = 1000 / 60;

const RECORD_FRAMES = `window.frameTimes = [];
  requestAnimationFrame(function record(at) { frameTimes.push(at); requestAnimationFrame(record); })`;

/** How many frames the page missed while `work` ran. */
export async function droppedFrames(page: Page, work: () => Promise<unknown>): Promise<number> {
  await page.evaluate(RECORD_FRAMES);
  await work();
  const times = (await page.evaluate('frameTimes')) as number[];
  ok(times.length > 20, 'The window drew no frames');
  // Intervals that fit in the time, less those drawn: 31 frames over 600 ms span 36 intervals but
  // drew 30, so 6 were dropped.
  return Math.round((times.at(-1)! - times[0]!) / FRAME_MS) - (times.length - 1);
}
