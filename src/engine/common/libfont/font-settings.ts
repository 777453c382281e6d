import type { ErrorId, ErrorLevel } from '../base/constants/error-ids'
import { onResetEngine } from '../base/reset-engine'
import { raiseFontsVersion } from './fonts-version'

/** Settings for fonts that the page and the editor provide. */
interface FontSettings {
  /** Address of the file that lists the fonts. */
  registryFile: string
  /** Address of the folder with the font files. Ends with "/". */
  folder: string
  /** 16 bytes with which the start of every served font file is encoded, or only zeros if the files aren't encoded. */
  key: Uint8Array
  /** Reads a font file synchronously, if the host can do this. Nothing is fetched then. */
  readFile?: (id: string) => Uint8Array | undefined
  /**
   * Returns the bytes of a font that is embedded in the document, or undefined if there is none. `name` has no prefix.
   */
  fontFileProvider?: (name: string) => Uint8Array | undefined
  reportError: (id: ErrorId, level: ErrorLevel) => void
  /**
   * Called when fonts were loaded after text had been laid out or drawn without them. Must lay out and draw it again.
   */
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

/** Current settings. Other modules change them with `setFontSettings`. */
export const fontSettings: Readonly<FontSettings> = defaults()

export function setFontSettings(changes: Partial<FontSettings>): void {
  Object.assign(fontSettings, changes)
  // Font names that were looked up without the fonts of the document must be looked up again.
  if (changes.fontFileProvider) raiseFontsVersion()
}

onResetEngine(() => setFontSettings({ readFile: undefined, fontFileProvider: undefined, ...defaults() }))
