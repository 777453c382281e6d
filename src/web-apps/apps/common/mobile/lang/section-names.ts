/**
 * The sections of texts that all applications have. The document editor's locale file has them under these short names,
 * by which the shared screens ask for them; the other two sort theirs by what shows them.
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

/** The texts of an application, from files with one section each that are named by its short name; later ones win. */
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
