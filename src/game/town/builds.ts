import { said } from '../../core/said';
import { cityChanged, isRealm } from '../../core/state/city';
import { heroNote, line, pushLog } from '../../core/state/log';
import { BUILDINGS, buildingCalled, commonsLots } from '../../core/tables/buildings';
import type { City, Plot } from '../../core/types/city';
import { ALLY_FOUND, holdFoundingPrice } from '../online/alliance';
import { pushEvent } from '../step/events';
import { builderSync } from './build';
import { casinoRefresh } from './casino';
import { homeNumber } from './homes';

/** Buildings whose work is done open their doors. */

function homeDone(city: City, index: number, level: number): void {
  const home = city.homes?.[index];
  const owner = home?.r.length ? city.heroes.find((hero) => hero.id === home.o) : undefined;
  if (owner) {
    const n = homeNumber(index);
    const news = { name: owner.name, level, n };
    pushLog(city, level === 1 ? line('sim.home.log.built', news) : line('sim.home.log.upgraded', news), 'hero');
    heroNote(city, owner, level === 1 ? said('sim.home.note.built', { n }) : said('sim.home.note.upgraded', { level }));
  }
  pushEvent({ t: 'build', plot: index });
  pushEvent({ t: 'built', plot: index, type: 'home', level });
}

function buildDone(city: City, plot: Plot, index: number): void {
  const { type, build } = plot;
  if (!build) return;
  cityChanged();
  delete plot.build;
  if (type) plot.level = build.to;
  if (city.xbu) builderSync(city);
  if (!type) return;
  const level = build.to;
  if (type === 'home') {
    homeDone(city, index, level);
    return;
  }
  const name = buildingCalled(type, isRealm(city));
  const icon = BUILDINGS[type]?.icon ?? '';
  const news =
    level === 1 ? line('sim.log.buildingOpened', { icon, name }) : line('sim.log.buildingUpgraded', { name, level });
  pushLog(city, news, 'build');
  if (type === 'townhall' && level === ALLY_FOUND.hall && !isRealm(city)) holdFoundingPrice(city);
  if (type === 'casino') casinoRefresh(city);
  if (type === 'commons') {
    const lots = { n: commonsLots(level) };
    pushLog(city, level === 1 ? line('sim.log.districtOpened', lots) : line('sim.log.districtGrew', lots), 'build');
  }
  pushEvent({ t: 'build', plot: index });
  pushEvent({ t: 'built', plot: index, type, level });
}

export function finishBuilds(city: City): void {
  const { plots, time } = city;
  for (let i = 0; i < plots.length; i++) {
    const plot = plots[i];
    if (plot?.build && plot.build.end <= time) buildDone(city, plot, i);
  }
}
