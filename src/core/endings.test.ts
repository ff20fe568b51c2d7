import { expect, test, vi } from 'vitest';
import { fitEnding } from './endings';

test.each([
  ['si', '0’ı 1’i 2’si 3’ü 6’sı 9’u 10’u 20’si 33’ü 40’ı 5,6’sı 100’ü 1.200’ü 5.000’i 1.500.000’i 2,5B’i 12M’u %20’si'],
  ['yi', '2’yi 4’ü 6’yı 21:00’i Ada’yı Efe’yi Lord2’yi Mert’i Onur’u valueOf’u 24 dk’yı'],
  ['ye', '3’e 6’ya 9’a 20’ye Çağrı’ya'],
  ['de', '2’de 3’te 4’te 6’da 10’da 40’ta 21:30’da 19:00’da 20:00’de'],
  ['sini', '2’sini 3’ünü 6’sını 10’unu 40’ını'],
  ['nin', '2’nin 3’ün 6’nın 10’un <b>90</b>’ın'],
  ['nin', 'Kemal’in Bilal’in Hilal’in Meral’in Resul’ün Vural’ın Kartal’ın Erol’un Emily’nin'],
  ['den', 'Bilal’den Alex’ten Max’tan Tariq’ten Burak’tan Ünal’dan'],
  ['siyle', '2’siyle 5’iyle 30’uyla'],
  // As other texts have them.
  ['ını', '2’sini 3’ünü'],
  ['te', '6’da 2 sa’te'],
])("an ending like 'i%s is said as the value before it wants it", (ending, all) => {
  const said = all.split(/ (?!dk|sa)/);
  const values = said.map((value) => value.split('’')[0] ?? '');
  expect(values.map((value) => `${value}’${fitEnding(value, ending)}`)).toEqual(said);
});

test.each([
  ['Kuzey Kapısı', 'yi', 'nı'],
  ['<b>Kuzey Kapısı</b>', 'den', 'ndan'],
  ['Taht Tepesi', 'nin', 'nin'],
  ['Kaya Devi', 'ye', 'ne'],
  ['Taş Salonu', 'ye', 'na'],
  ['Gök Kralı', 'ye', 'na'],
  ['Ece Ateşoğlu', 'den', 'ndan'],
  ['Ada Gökbörü', 'yi', 'yü'],
  ['Taş Mızraklı', 'ye', 'ya'],
  ['Dış Avlu', 'ye', 'ya'],
  ['Kardeş Kale', 'yi', 'yi'],
  ['Hansı', 'yi', 'yı'],
])('what belongs to something has an n before its endings: %s', (value, ending, said) => {
  expect(fitEnding(value, ending)).toBe(said);
});

test('a text has its endings fitted to its values, and figures their comma, only in Turkish', async () => {
  const said = async (lang: string): Promise<string> => {
    vi.resetModules();
    vi.stubEnv('VANDRITH_LANG', lang);
    const { t } = await import('./i18n');
    const text = "%{n}'i · <b>{name}</b>'yi · {none}'si · {gold}'si · ×{x} · {h}'de · {m}'de";
    return t(text, { n: 20, name: 'Ada', gold: 25_000, x: 1.6, h: '15 saat', m: '15 dk' });
  };
  expect(await said('tr')).toBe("%20'si · <b>Ada</b>'yı · {none}'si · 25B'i · ×1,6 · 15 saatte · 15 dk'da");
  expect(await said('en')).toBe("%20'i · <b>Ada</b>'yi · {none}'si · 25K'si · ×1.6 · 15 saat'de · 15 dk'de");
  vi.unstubAllEnvs();
});
