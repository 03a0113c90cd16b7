/*
 * Checks what a payment line starts as and which lines go into a request.
 */
import { expect, test } from 'vitest';
import { cashTender, tendersPayload } from './tenderLines.ts';

test('the first line is cash wherever it stands, and holds the suggested amount', () => {
  const methods = [
    { id: 1, kind: 'card' },
    { id: 2, kind: 'cash' },
  ];
  expect(cashTender(methods, 2500)).toEqual({ payment_method_id: 2, amount: 2500 });
  // With no methods the id is an empty string, and an amount of 0 becomes null.
  expect(cashTender([])).toEqual({ payment_method_id: '', amount: null });
});

test('only lines with a method and an amount are sent', () => {
  // Of five lines the middle three are dropped, and the empty reference is sent as null.
  const sent = tendersPayload([
    { payment_method_id: 1, amount: 100_050, reference: '' },
    { payment_method_id: '', amount: 500 },
    { payment_method_id: 1, amount: null },
    { payment_method_id: 1, amount: 0 },
    { payment_method_id: 3, amount: 200, reference: 'GC-1' },
  ]);
  expect(sent).toEqual([
    { payment_method_id: 1, amount: 100_050, reference: null },
    { payment_method_id: 3, amount: 200, reference: 'GC-1' },
  ]);
});
