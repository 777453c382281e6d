import { getFallbackFamily } from '../../common/libfont/selection/fallback-fonts'
import { loadFontRegistry } from '../../common/libfont/font-registry'
import { FontStyle } from '../../common/libfont/font-types'
import type { CPdfFile } from '../file/pdf-file'

/**
 * Gives the WebAssembly module fonts for Chinese, Japanese and Korean text whose own font isn't in the file. They are
 * large, so each is only loaded when a page needs it. The pages are then drawn again.
 */
export function supplyFonts(file: CPdfFile): void {
  const loading = new Set<string>()
  file.module.onMissingFont = letter => {
    if (loading.has(letter)) return
    loading.add(letter)
    void readFont(letter).then(bytes => {
      loading.delete(letter)
      if (!bytes || !file.isValid) return
      file.module.addFont(letter, bytes)
      file.reopen()
    })
  }
}

/** Returns the bytes of a font with this letter, or undefined if there is none or it can't be loaded. */
async function readFont(letter: string): Promise<Uint8Array | undefined> {
  await loadFontRegistry()
  const file = getFallbackFamily(letter.codePointAt(0)!)?.getFileForStyle(FontStyle.Regular)?.file
  return file?.readBytes().catch(() => undefined)
}
