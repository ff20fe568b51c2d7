/** Drawings of heroes; where there are any, drawn dolls stand in for the bodies of their classes. */
export const SPRITE_ART = import.meta.glob<string>('../../assets/ham/*.{jpeg,jpg,png,webp}', {
  query: '?url',
  import: 'default',
  eager: true,
});
