import great from '../../assets/keeps/great.webp';
import sister from '../../assets/keeps/sister.webp';

/** Both Sky Keeps as `npm run sheets` has painted them: these are seen at once, wherever the real thing takes a while. */
export const KEEP_PICTURES = [great, sister] as const;
