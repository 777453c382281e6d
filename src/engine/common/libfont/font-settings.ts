import type { ErrorId, ErrorLevel } from '../base/constants/error-ids'
import { onResetEngine } from '../base/reset-engine'
import { raiseFontsVersion } from './fonts-version'

/** What the fonts need to know from the page and from the editor above them. */
interface FontSettings {
  /** Address of the file that lists the fonts. */
  registryFile: string
  /** Address of the folder of the font files; ends with "/". */
  folder: string
  /** 16 bytes that are mixed into the head of every served font file; all zeros when the files are served as they are. */
  key: Uint8Array
  /** Reads a font file at once, where the host can; then nothing is fetched. */
  readFile?: (id: string) => Uint8Array | undefined
  /** Gives the bytes of a font that is embedded in the document, by its plain name. */
  fontFileProvider?: (name: string) => Uint8Array | undefined
  reportError: (id: ErrorId, level: ErrorLevel) => void
  /** Fonts came after text had been laid out or drawn without them: do it again. */
  refreshView: () => void
}

function defaults(): FontSettings {
  const host = '/assets/editor91/v104/fonts/cn'
  return {
    registryFile: `${host}/AllFonts.js`,
    folder: `${host}/fonts/`,
    key: new Uint8Array(16),
    reportError: () => {},
    refreshView: () => {},
  }
}

/** The settings in force; those above change them through `setFontSettings`. */
export const fontSettings: Readonly<FontSettings> = defaults()

export function setFontSettings(changes: Partial<FontSettings>): void {
  Object.assign(fontSettings, changes)
  // Names that were looked up without the fonts of the document are looked up again.
  if (changes.fontFileProvider) raiseFontsVersion()
}

onResetEngine(() => setFontSettings({ readFile: undefined, fontFileProvider: undefined, ...defaults() }))
