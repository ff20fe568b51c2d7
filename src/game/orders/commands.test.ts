import { expect, test } from 'vitest';
import { calendarOrders } from './calendar';
import { cityOrders } from './city';
import { courtOrders } from './court';
import { leagueOrders } from './league';
import { lordOrders } from './lords';
import { peopleOrders } from './people';
import { warOrders } from './war';

test('no order has the name of another one', () => {
  const tables = [cityOrders, peopleOrders, calendarOrders, courtOrders, leagueOrders, lordOrders, warOrders];
  const names = tables.flatMap((table) => Object.keys(table));
  expect(names.filter((name, i) => names.indexOf(name) !== i)).toEqual([]);
});
