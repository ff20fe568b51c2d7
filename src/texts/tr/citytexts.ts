import { aby } from './aby';
import { advisor } from './advisor';
import { age } from './age';
import { ally } from './ally';
import { aq } from './aq';
import { assist } from './assist';
import { ax } from './ax';
import { axc } from './axc';
import { bag } from './bag';
import { bazaar } from './bazaar';
import { buildings } from './buildings';
import { car } from './car';
import { classes } from './classes';
import { col } from './col';
import { common } from './common';
import { cos } from './cos';
import { daily } from './daily';
import { def } from './def';
import { dig } from './dig';
import { events } from './events';
import { evz } from './evz';
import { fb } from './fb';
import { feud } from './feud';
import { fr } from './fr';
import { gem } from './gem';
import { goals } from './goals';
import { guide } from './guide';
import { hud } from './hud';
import { hunt } from './hunt';
import { inn } from './inn';
import { intro } from './intro';
import { items } from './items';
import { keep } from './keep';
import { keepmap } from './keepmap';
import { kk } from './kk';
import { kumar } from './kumar';
import { kup } from './kup';
import { kups } from './kups';
import { kupv } from './kupv';
import { live } from './live';
import { lv } from './lv';
import { maden } from './maden';
import { mech } from './mech';
import { mission } from './mission';
import { moments } from './moments';
import { monsters } from './monsters';
import { mural } from './mural';
import { nest } from './nest';
import { net } from './net';
import { news } from './news';
import { notify } from './notify';
import { party } from './party';
import { plan } from './plan';
import { proto } from './proto';
import { pvp } from './pvp';
import { quests } from './quests';
import { race } from './race';
import { rev } from './rev';
import { rira } from './rira';
import { rnight } from './rnight';
import { rules } from './rules';
import { scout } from './scout';
import { season } from './season';
import { shell } from './shell';
import { sim } from './sim';
import { skills } from './skills';
import { skin } from './skin';
import { sky } from './sky';
import { tok } from './tok';
import { tut } from './tut';
import { tz } from './tz';
import { uiframe } from './uiframe';
import { uihero } from './uihero';
import { uimanage } from './uimanage';
import { uioffline } from './uioffline';
import { uiset } from './uiset';
import { uzay } from './uzay';
import { view } from './view';
import { wall } from './wall';
import { war } from './war';
import { warfight } from './warfight';
import { wb } from './wb';
import { wed } from './wed';
import { world } from './world';
import { xf } from './xf';
import { zr } from './zr';

/** What the code of the city and its interface asks for. */
export const CITY: Readonly<Record<string, string>> = {
  ...aby,
  ...advisor,
  ...age,
  ...ally,
  ...aq,
  ...assist,
  ...ax,
  ...axc,
  ...bag,
  ...bazaar,
  ...buildings,
  ...car,
  ...classes,
  ...col,
  ...common,
  ...cos,
  ...daily,
  ...def,
  ...dig,
  ...events,
  ...evz,
  ...fb,
  ...feud,
  ...fr,
  ...gem,
  ...goals,
  ...guide,
  ...hud,
  ...hunt,
  ...inn,
  ...intro,
  ...items,
  ...keep,
  ...keepmap,
  ...kk,
  ...kumar,
  ...kup,
  ...kups,
  ...kupv,
  ...live,
  ...lv,
  ...maden,
  ...mech,
  ...mission,
  ...moments,
  ...monsters,
  ...mural,
  ...nest,
  ...net,
  ...news,
  ...notify,
  ...party,
  ...plan,
  ...proto,
  ...pvp,
  ...quests,
  ...race,
  ...rev,
  ...rira,
  ...rnight,
  ...rules,
  ...scout,
  ...season,
  ...shell,
  ...sim,
  ...skills,
  ...skin,
  ...sky,
  ...tok,
  ...tut,
  ...tz,
  ...uiframe,
  ...uihero,
  ...uimanage,
  ...uioffline,
  ...uiset,
  ...uzay,
  ...view,
  ...wall,
  ...war,
  ...warfight,
  ...wb,
  ...wed,
  ...world,
  ...xf,
  ...zr,
};
