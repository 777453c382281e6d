import { c_oZylError } from '../base/constants/error-ids'
import { platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { fontNameKey } from './selection/font-aliases'
import { FontFamilyInfo, type FaceLocation } from './font-family-info'
import { FontFileEntry } from './font-file-entry'
import { fontSettings } from './font-settings'
import { FontStyle } from './font-types'
import { raiseFontsVersion } from './fonts-version'
import { forgetGraphemes } from './graphemes'

/** Prefix for the names of fonts that are embedded in the document. */
export const EmbeddedFontNamePrefix = 'Embedded: '

/** Fonts that the host serves, and fonts that are embedded in the document. */
class FontRegistry {
  /** Served families in the order of the registry file, which is also the order in font lists. */
  families: readonly FontFamilyInfo[] = []
  /** Whether the list of fonts has been read, or reading it has failed. */
  isSettled = false
  private byName = new Map<string, FontFamilyInfo>()
  private embedded = new Map<string, FontFamilyInfo>()

  setFamilies(families: readonly FontFamilyInfo[]): void {
    this.families = families
    this.isSettled = true
    // If two families have the same name, the first one is used.
    this.byName = new Map(families.toReversed().map(family => [fontNameKey(family.name), family]))
    raiseFontsVersion()
  }

  /** Returns the served family with this name, or undefined if there is none. */
  findFamily(name: string): FontFamilyInfo | undefined {
    return this.byName.get(fontNameKey(name))
  }

  /** Returns an embedded font, or undefined if there is none. `name` includes the prefix. */
  findEmbedded(name: string): FontFamilyInfo | undefined {
    return this.embedded.get(name)
  }

  setEmbedded(names: readonly string[], append: boolean): void {
    if (!append && this.embedded.size > 0) {
      // Without this, their files would stay in memory, one document after the other.
      const dropped = this.embedded
      this.embedded = new Map()
      forgetGraphemes(({ family }) => dropped.has(family))
    }
    for (const name of names) {
      const prefixed = EmbeddedFontNamePrefix + name
      if (this.embedded.has(prefixed)) continue
      const file = new FontFileEntry(prefixed, () => fontSettings.fontFileProvider?.(name))
      this.embedded.set(prefixed, new FontFamilyInfo(prefixed, { [FontStyle.Regular]: { file, faceIndex: 0 } }))
    }
    raiseFontsVersion()
  }
}

export const fontRegistry = new FontRegistry()

let loading: Promise<void> | undefined

/**
 * Loads the list of fonts that the host serves. It is fetched only once for a page. If the list can't be read, an error
 * is reported and the registry stays empty.
 */
export function loadFontRegistry(): Promise<void> {
  loading ??= platform
    .fetchText(fontSettings.registryFile)
    .then(parseFontRegistry, () => undefined)
    .then(families => {
      fontRegistry.setFamilies(families ?? [])
      if (!families) fontSettings.reportError(c_oZylError.ID.FontRegistryUnreadableError, c_oZylError.Level.Critical)
    })
  return loading
}

onResetEngine(() => {
  loading = undefined
  fontRegistry.setFamilies([])
  fontRegistry.setEmbedded([], false)
  fontRegistry.isSettled = false
})

/** Registers the fonts that are embedded in the document. `append` keeps those that were registered before. */
export function registerEmbeddedFonts(names: readonly string[], append = false): void {
  fontRegistry.setEmbedded(names, append)
}

const formatVersion = 2
/** Styles in the order of a registry row, which contains the name, then file and face for each style. */
const rowStyles = [FontStyle.Regular, FontStyle.Italic, FontStyle.Bold, FontStyle.BoldItalic] as const

/**
 * Reads the registry file, a script that sets three global variables. They are read as data, and the script isn't run.
 * Returns undefined if the file is invalid.
 */
export function parseFontRegistry(text: string): FontFamilyInfo[] | undefined {
  const version = readGlobal(text, '__all_fonts_js_version__')
  const ids = readGlobal(text, '__fonts_files')
  const rows = readGlobal(text, '__fonts_infos')
  if (version !== formatVersion || !Array.isArray(ids) || !Array.isArray(rows) || !ids.every(isFileId)) return undefined
  const files = ids.map(id => new FontFileEntry(id))
  const families = rows.map(row => readFamily(row, files))
  return families.every(family => family !== undefined) ? families : undefined
}

function isFileId(id: unknown): id is string {
  return typeof id === 'string' && id !== '' && !/[/\\]|\.\./.test(id)
}

function readFamily(row: unknown, files: readonly FontFileEntry[]): FontFamilyInfo | undefined {
  if (!Array.isArray(row) || row.length !== 1 + 2 * rowStyles.length) return undefined
  const [name, ...indexes] = row as unknown[]
  if (typeof name !== 'string' || !indexes.every(Number.isInteger)) return undefined
  const faces: Partial<Record<FontStyle, FaceLocation>> = {}
  for (const [index, style] of rowStyles.entries()) {
    const [fileIndex, faceIndex] = indexes.slice(index * 2, index * 2 + 2) as [number, number]
    if (fileIndex === -1) continue
    const file = files[fileIndex]
    if (!file || faceIndex < 0) return undefined
    faces[style] = { file, faceIndex }
  }
  return new FontFamilyInfo(name, faces)
}

const quoted = String.raw`"(?:[^"\\]|\\.)*"`
const row = String.raw`\[(?:${quoted}|[^"[\]])*\]`
const list = String.raw`\[(?:${quoted}|[^"[\]]|${row})*\]`

/**
 * Returns the value that a script assigns to a global variable: a number, or a list of values and rows written as JSON.
 * Returns undefined if there is no such value.
 */
function readGlobal(script: string, name: string): unknown {
  const value = new RegExp(String.raw`${name}["'\]\s]*=\s*(\d+|${list})`).exec(script)?.[1]
  if (value === undefined) return undefined
  try {
    // The last item can be followed by a comma.
    return JSON.parse(value.replace(/,(\s*\])/g, '$1'))
  } catch {
    return undefined
  }
}
