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

/** In front of the names of fonts that the document itself carries. */
export const EmbeddedFontNamePrefix = 'Embedded: '

/** The fonts of the page: what the host serves, and what the document carries. */
class FontRegistry {
  /** The served families, in the order of the registry file; font lists show them in this order. */
  families: readonly FontFamilyInfo[] = []
  /** The list of fonts was read, or could not be. */
  isSettled = false
  private byName = new Map<string, FontFamilyInfo>()
  private embedded = new Map<string, FontFamilyInfo>()

  setFamilies(families: readonly FontFamilyInfo[]): void {
    this.families = families
    this.isSettled = true
    // The first of two equal names wins.
    this.byName = new Map(families.toReversed().map(family => [fontNameKey(family.name), family]))
    raiseFontsVersion()
  }

  /** The served family of that name. */
  findFamily(name: string): FontFamilyInfo | undefined {
    return this.byName.get(fontNameKey(name))
  }

  /** A font of the document, by its name with the prefix. */
  findEmbedded(name: string): FontFamilyInfo | undefined {
    return this.embedded.get(name)
  }

  setEmbedded(names: readonly string[], append: boolean): void {
    if (!append && this.embedded.size > 0) {
      // Their files would stay in memory, one document after the other.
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
 * Fetches the list of the fonts that the host serves; once for a page, however often it is asked for. A list that can't
 * be read is reported, and leaves the registry empty.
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

/** Registers the fonts that the document carries; `append` keeps those that were registered before. */
export function registerEmbeddedFonts(names: readonly string[], append = false): void {
  fontRegistry.setEmbedded(names, append)
}

const formatVersion = 2
/** A row holds the name, then file and face of each of these. */
const rowStyles = [FontStyle.Regular, FontStyle.Italic, FontStyle.Bold, FontStyle.BoldItalic] as const

/** The registry file is a script that sets three global values; they are read as data, and nothing in it is run. */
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
  const [name, ...places] = row as unknown[]
  if (typeof name !== 'string' || !places.every(Number.isInteger)) return undefined
  const faces: Partial<Record<FontStyle, FaceLocation>> = {}
  for (const [index, style] of rowStyles.entries()) {
    const [fileIndex, faceIndex] = places.slice(index * 2, index * 2 + 2) as [number, number]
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

/** The value that a script gives to a global: a number, or a list of values and rows written as JSON. */
function readGlobal(script: string, name: string): unknown {
  const value = new RegExp(String.raw`${name}["'\]\s]*=\s*(\d+|${list})`).exec(script)?.[1]
  if (value === undefined) return undefined
  try {
    // A comma may follow the last item.
    return JSON.parse(value.replace(/,(\s*\])/g, '$1'))
  } catch {
    return undefined
  }
}
