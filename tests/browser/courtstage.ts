import { newCity } from '../../src/core/state/newcity';
import { dispatchCommand, type OrderOutcome, packOrder } from '../../src/game/orders/commands';
import { CourtDesigner } from '../../src/modes/court/designer/designer';
import { grownCity } from '../../tools/bench/growncity';

/** Runs in the page: the designer of a court in the New Realm, without the city and the server around it. */

const root = newCity(7);
const city = grownCity(14, 0.1, { x: 168, y: 525 });
root.realm = city;
city.treasury = 5e8;

const designer = new CourtDesigner({
  root,
  exec: (name, ...args) => dispatchCommand(root, 1, name, packOrder(name, args[0])) as OrderOutcome<typeof name>,
  now: () => Date.now(),
  shield: () => 0,
  toast() {},
  views: {},
  net: {
    info: async () => null,
    find: async () => ({ err: 'net' }),
    cancel: async () => {},
    bond: async () => ({ err: 'net' }),
    buyLook() {},
  },
});

declare global {
  interface Window {
    court: CourtDesigner;
  }
}

Object.assign(window, { court: designer });
designer.open();
