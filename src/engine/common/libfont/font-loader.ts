/**
 * Loads the fonts that a document needs before its text is measured and drawn. Callbacks are always called, even if a
 * file can't be loaded: it is tried three times, then another family replaces it.
 */
import { onResetEngine } from '../base/reset-engine'
import { getFallbackFamily } from './selection/fallback-fonts'
import type { FontFamilyInfo } from './font-family-info'
import type { FontFileEntry } from './font-file-entry'
import { fontRegistry, loadFontRegistry } from './font-registry'
import { mapFontName } from './selection/font-selector'
import { fontSettings } from './font-settings'
import { FontLoadStatus, FontStyle } from './font-types'
import { fontsVersion } from './fonts-version'

/** Font as a document names it. */
export interface UsedFont {
  readonly name: string
  /** Missing for the regular style. */
  readonly style?: FontStyle
}

const spareFont = 'Arial'

const usedFonts = new Map<string, Required<UsedFont>>()
const knownChars = new Set<number>()
/** Characters for which no font has been looked for yet. */
let newChars: number[] = []
/** Files that were first needed while text was being drawn. */
const lateFiles = new Set<FontFileEntry>()
let loadsInProgress = 0
let isLoadingLate = false

onResetEngine(() => {
  usedFonts.clear()
  knownChars.clear()
  newChars = []
  lateFiles.clear()
  loadsInProgress = 0
  isLoadingLate = false
})

/** Remembers the characters of a text, so that the fonts that contain them are loaded together with the next fonts. */
export function noteTextChars(text: string): void {
  for (const character of text) {
    const codePoint = character.codePointAt(0)!
    if (codePoint < 0x250 || knownChars.has(codePoint)) continue
    knownChars.add(codePoint)
    newChars.push(codePoint)
  }
}

/** Remembers the fonts that a document uses, and loads them. */
export function loadFontList(fonts: readonly UsedFont[], onReady?: () => void): void {
  for (const { name, style = FontStyle.Regular } of fonts) usedFonts.set(`${style}${name}`, { name, style })
  loadMissingFonts(onReady)
}

/** Remembers the fonts that a document uses, and resolves when they have been loaded. */
export function loadFonts(fonts: readonly UsedFont[]): Promise<void> {
  return new Promise(done => loadFontList(fonts, done))
}

/** Calls `onReady` when the characters of a text can be shown, immediately if no font is missing. */
export function loadFontsForText(text: string, onReady: () => void): void {
  noteTextChars(text)
  loadMissingFonts(onReady)
}

/** Loads the missing fonts of the document and then calls `onReady`, immediately if no font is missing. */
export function loadMissingFonts(onReady?: () => void): void {
  loadsInProgress++
  settleFonts(() => {
    loadsInProgress--
    onReady?.()
  })
}

export function isLoadingFonts(): boolean {
  return loadsInProgress > 0
}

/** Returns the fonts that the document has used so far. */
export function getUsedFonts(): readonly UsedFont[] {
  return [...usedFonts.values()]
}

/**
 * Loads the font that can replace most others, unless the document has already loaded one. PDF files, and slides with
 * only photos, need none at first. Text that is typed later without a connection would then be invisible.
 */
export async function loadSpareFont(): Promise<void> {
  await loadFontRegistry()
  const fileOf = (family: FontFamilyInfo | undefined) => family?.getFileForStyle(FontStyle.Regular)?.file
  if (fontRegistry.families.some(family => fileOf(family)?.status === FontLoadStatus.Loaded)) return
  fileOf(mapFontName(spareFont)?.family)?.loadFile()
}

/** Loads a file that was missing when text was drawn, and then refreshes the view. */
export function loadLateFile(file: FontFileEntry): void {
  if (file.isGivenUp) return
  lateFiles.add(file)
  if (isLoadingLate) return
  isLoadingLate = true
  const version = fontsVersion()
  let isInTime = true
  loadMissingFonts(() => {
    isLoadingLate = false
    if (!isInTime && fontsVersion() !== version) fontSettings.refreshView()
  })
  isInTime = false
}

/**
 * Loads files until none is missing, then calls `onReady`. A file that failed is missing again until it is given up.
 * Its fonts are then replaced by others, which can also be missing.
 */
function settleFonts(onReady: () => void): void {
  if (!fontRegistry.isSettled) {
    void loadFontRegistry().then(() => settleFonts(onReady))
    return
  }
  const missing = findMissingFiles()
  if (missing.length === 0) {
    newChars = []
    lateFiles.clear()
    onReady()
    return
  }
  let remaining = missing.length
  for (const file of missing) {
    file.loadFile(() => {
      if (--remaining === 0) settleFonts(onReady)
    })
  }
}

function findMissingFiles(): FontFileEntry[] {
  const isMissing = (file: FontFileEntry | undefined): file is FontFileEntry =>
    file !== undefined && file.status !== FontLoadStatus.Loaded && !file.isGivenUp
  const filesOfFonts = Array.from(
    usedFonts.values(),
    ({ name, style }) => mapFontName(name, style)?.family.getFileForStyle(style)?.file,
  )
  const named = [...lateFiles, ...filesOfFonts].filter(isMissing)
  // Files for characters are looked for only when no named font is missing, because the document's own fonts may
  // contain characters that no fallback font is known for.
  const missing = named.length > 0 ? named : newChars.map(fileOfCharacter).filter(isMissing)
  return [...new Set(missing)]
}

function fileOfCharacter(codePoint: number): FontFileEntry | undefined {
  return getFallbackFamily(codePoint)?.getFileForStyle(FontStyle.Regular)?.file
}
