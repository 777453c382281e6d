import { readFileSync } from 'node:fs'
import { createCanvas } from '@napi-rs/canvas'
import { platform } from '../src/engine/common/base/platform'
import { fontRegistry, parseFontRegistry } from '../src/engine/common/libfont/font-registry'
import { setFontSettings } from '../src/engine/common/libfont/font-settings'

/**
 * Gives the engine the fonts that the pages are served with, until the next `resetEngine`. Files are read synchronously
 * when they are needed, so that text is measured and drawn without waiting. `edition` is "gg" for fonts with real bold.
 */
export function installTestFonts(edition: 'cn' | 'gg' = 'cn'): void {
  const folder = `public/assets/editor91/v104/fonts/${edition}`
  setFontSettings({ readFile: id => readFileSync(`${folder}/fonts/${id}.json`) })
  fontRegistry.setFamilies(parseFontRegistry(readFileSync(`${folder}/AllFonts.js`, 'utf8'))!)
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
}
