import { axb } from './axb';
import { axh } from './axh';
import { axi } from './axi';
import { axk } from './axk';
import { barks } from './barks';
import { kkui } from './kkui';
import { klv } from './klv';
import { rsb } from './rsb';
import { soz } from './soz';
import { sozidle } from './sozidle';
import { tokshop } from './tokshop';

/** What is said and read some time after the first picture: talk in the streets, rooms and windows of late modes. */
export const LATER: Readonly<Record<string, string>> = {
  ...axb,
  ...axh,
  ...axi,
  ...axk,
  ...barks,
  ...kkui,
  ...klv,
  ...rsb,
  ...soz,
  ...sozidle,
  ...tokshop,
};
