import { refusalText } from '../kit/refusals';

/** Why the server has refused something in an alliance. */

export const allyErrText = (code: string) => refusalText('ally', code);
export const huntErrText = (code: string) => refusalText('hunt', code);
export const abyssErrText = (code: string) => refusalText('abyss', code);
