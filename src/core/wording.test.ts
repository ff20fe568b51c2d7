import { expect, test } from 'vitest';
import { t } from './i18n';
import { loadAllTexts } from './language';
import { reword } from './wording';

test('what was said in the other language is said again in this one, and nobody changes his name', async () => {
  const before = await loadAllTexts('tr');
  const line = before['sim.log.bossDefeated'] ?? '';
  const boss = 'data.zone.0.boss';
  const said = line.replace('{boss}', before[boss] ?? '').replace('{names}', 'Sarp, Feride');
  expect(reword(said, before)).toBe(t('sim.log.bossDefeated', { boss: t(boss), names: 'Sarp, Feride' }));
  expect(reword('Sarp Taşkıran', before)).toBe('Sarp Taşkıran');
  const raised = before['sim.log.levelUp']?.replace('{name}', 'Sarp Taşkıran').replace('{level}', '12') ?? '';
  expect(reword(raised, before)).toBe(t('sim.log.levelUp', { name: 'Sarp Taşkıran', level: 12 }));
});
