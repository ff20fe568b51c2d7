import { refusalText } from '../kit/refusals';

/** Why the server has refused something in an alliance. */

export const allyErrText = (code: string): string => refusalText(['ally.err'], code, 'bad');
export const huntErrText = (code: string): string => refusalText(['hunt.err', 'ally.err'], code, 'bad');
export const abyssErrText = (code: string): string => refusalText(['aby.err', 'ally.err'], code, 'bad', { n: 3 });
