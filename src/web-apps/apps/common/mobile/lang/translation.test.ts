/*
 * Loads small locale files from memory and checks which text a key finally gets. The tests cover
 * the order of the sources (language, fallback language, built-in texts, the key itself) and the
 * short section names. An observer also checks what a screen would show before and after loading.
 */
import { autorun } from 'mobx'
import { expect, test } from 'vitest'
import { Translation } from './translation'

test('loaded texts appear on the screen, with those of the fallback language instead of missing ones', async () => {
  const translation = new Translation()
  const shown: string[] = []
  // Runs at once, when nothing is loaded, and so records an empty string. Texts and readiness
  // change in one action, so loading adds just one more entry.
  const stop = autorun(() => shown.push(translation.t('Main.title')))
  const files: Record<string, unknown> = {
    en: { Main: { title: 'Title', close: 'Close' }, View: { Add: { ok: 'OK' } } },
    de: { Main: { title: 'Titel', close: 5 } },
  }
  await translation.load({ language: 'de', fallback: 'en', fetchLocale: async language => files[language] })
  stop()
  expect(shown).toEqual(['', 'Titel'])
  // The German `close` is a number and is dropped, so the English text stays.
  expect(['Main.close', 'View.Add.ok', 'Main.none'].map(translation.t)).toEqual(['Close', 'OK', 'Main.none'])
  expect(translation.section('Main')).toEqual({ title: 'Titel', close: 'Close' })
})

test('the short names of shared sections work in every application', async () => {
  const translation = new Translation()
  const texts = { Controller: { Main: { title: 'Sheet' } }, View: { Edit: { ok: 'OK' } } }
  await translation.load({ language: 'en', fallback: 'en', fetchLocale: async () => texts })
  expect(['Main.title', 'Edit.ok', 'View.Edit.ok', 'Main.none'].map(translation.t)).toEqual([
    'Sheet',
    'OK',
    'OK',
    'Main.none',
  ])
  expect([translation.section('Main'), translation.section('View.Edit')]).toEqual([{ title: 'Sheet' }, { ok: 'OK' }])
})

test('without a file for the language, the fallback language is shown, then built-in texts, then keys', async () => {
  const translation = new Translation()
  const fetchLocale = async (language: string) => {
    if (language === 'en') return { Main: { title: 'Title' } }
    throw new Error('404')
  }
  await translation.load({ language: 'xx', fallback: 'en', fetchLocale })
  expect(translation.t('Main.title')).toBe('Title')
  // Each load replaces all texts, so "Title" from the previous one is gone.
  await translation.load({ language: 'xx', fallback: 'yy', fetchLocale })
  expect(translation.t('Main.title')).toBe('Main.title')
  await translation.load({
    language: 'xx',
    fallback: 'yy',
    fetchLocale,
    // Used here because fetching the fallback "yy" fails.
    carried: async () => ({ Main: { title: 'Own' } }),
  })
  expect(translation.t('Main.title')).toBe('Own')
})
