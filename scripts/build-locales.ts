/**
 * Writes the texts of the user interface as the applications load them: one file for each language and application.
 * Each file combines text files that are named after their sections. The folder "shared" contains the texts that all
 * applications have in common. Explanations of worksheet functions are written to separate files.
 */
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { arrangeTexts, type Texts } from '../src/web-apps/apps/common/mobile/lang/section-names.ts'

const textFolder = fileURLToPath(new URL('../src/web-apps/apps/common/mobile/lang/texts', import.meta.url))
const functionFolder = fileURLToPath(
  new URL('../src/web-apps/apps/spreadsheeteditor/mobile/resources/l10n/functions', import.meta.url),
)
const localeFolder = fileURLToPath(new URL('../public/assets/editor91/v104/locales', import.meta.url))

const applications = ['word', 'cell', 'slide', 'pdf'] as const
type Application = (typeof applications)[number]

/** Returns all texts of an application in one language. */
export function localeTexts(language: string, application: Application): Texts {
  const files = ['shared', application].flatMap(folder => globSync(`${textFolder}/${language}/${folder}/*.json`).sort())
  return arrangeTexts(
    application,
    files.map(file => [basename(file, '.json'), JSON.parse(readFileSync(file, 'utf8'))]),
  )
}

const functionFile = (name: string): Readonly<Record<string, string>> =>
  JSON.parse(readFileSync(`${functionFolder}/${name}.json`, 'utf8'))

/**
 * Returns the arguments `a` and the explanation `d` of each worksheet function, by its English name. Only the
 * explanations are translated.
 */
export function functionTexts(language: string): Readonly<Record<string, { readonly a: string; readonly d: string }>> {
  const explanations = Object.entries(functionFile(language))
  const args = functionFile('arguments')
  return Object.fromEntries(explanations.map(([name, d]) => [name, { a: `(${args[name] ?? ''})`, d }]))
}

if (import.meta.main) {
  for (const folder of globSync(`${textFolder}/*`)) {
    const language = basename(folder)
    for (const application of applications) {
      const target = `${localeFolder}/${application}/locale`
      if (!existsSync(target)) mkdirSync(target, { recursive: true })
      writeFileSync(`${target}/${language}.json`, JSON.stringify(localeTexts(language, application)))
    }
  }

  const target = `${localeFolder}/cell/locale/l10n/functions`
  mkdirSync(target, { recursive: true })
  for (const language of ['en', 'zh']) {
    writeFileSync(`${target}/${language}_desc.json`, JSON.stringify(functionTexts(language)))
  }
}
