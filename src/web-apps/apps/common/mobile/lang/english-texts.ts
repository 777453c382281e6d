import { arrangeTexts, type Texts } from './section-names'

const files = import.meta.glob<Texts>('./texts/en/*/*.json', { import: 'default', eager: true })

/** Returns the built-in English texts of an application, which are used if its English locale file can't be loaded. */
export function englishTexts(application: string): Texts {
  const ofFolder = (folder: string) =>
    Object.entries(files).flatMap(([path, texts]): [string, Texts][] => {
      const [, , , fileFolder, file = ''] = path.split('/')
      return fileFolder === folder ? [[file.replace('.json', ''), texts]] : []
    })
  return arrangeTexts(application, [...ofFolder('shared'), ...ofFolder(application)])
}
