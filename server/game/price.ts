import { AsyncLocalStorage } from 'node:async_hooks';
import { agreedPrice } from '../../src/core/formulas/income';
import type { Dearer } from '../../src/net/refusals';

/**
 * The price on the button whose call is being answered. An order with the place `read` takes it along by itself, and its city
 * compares; whatever the server prices goes through `agreed`.
 */
export const priceRead = new AsyncLocalStorage<number | undefined>();

/** What the lord pays for something that costs so much by now, or the refusal that names its new price. */
export const agreed = (now: number): number | Dearer =>
  agreedPrice(now, priceRead.getStore()) ?? `dearer ${Math.ceil(now)}`;
