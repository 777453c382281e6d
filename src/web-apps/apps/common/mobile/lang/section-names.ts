/**
 * Names of the text sections that all applications have. The shared screens and the document editor's locale file use
 * the short names. The locale files of the other applications use the long ones.
 */
export const longSectionNames: ReadonlyMap<string, string> = new Map([
  ['Main', 'Controller.Main'],
  ['Toolbar', 'Controller.Toolbar'],
  ['Add', 'View.Add'],
  ['Edit', 'View.Edit'],
  ['Settings', 'View.Settings'],
  ['About', 'View.About'],
])

export type Texts = { [name: string]: string | Texts }

/**
 * Returns the texts of an application. Each file contains one section, given by its short name. If several files
 * contain a text with the same name, the last one is used.
 */
export function arrangeTexts(application: string, files: Iterable<readonly [section: string, texts: Texts]>): Texts {
  const texts: Texts = {}
  for (const [name, content] of files) {
    const section = application === 'word' ? name : (longSectionNames.get(name) ?? name)
    Object.assign(sectionOf(texts, section), content)
  }
  return texts
}

function sectionOf(texts: Texts, path: string): Texts {
  let section = texts
  for (const name of path.split('.')) {
    const inner = (section[name] ??= {})
    if (typeof inner === 'string') throw new Error(`"${path}" is a text and a section`)
    section = inner
  }
  return section
}
