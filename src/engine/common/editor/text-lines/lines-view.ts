/*
 * Paints lines of text on a canvas and puts an HTML input over the line that is clicked. `show`
 * stores the lines and draws them once fonts for their characters were requested; `draw` can also
 * be called alone, for example after a resize. Typed text never changes the lines here: it goes to
 * the callback given to the constructor, and its owner is expected to call `show` with the result.
 */
import { platform, sizeCanvas } from '../../base/platform'
import { findFace } from '../../libfont/fallback-runs'
import { traceOutline } from '../../libfont/font-engine/glyph-outline'
import { loadFontList, loadFontsForText } from '../../libfont/font-loader'
import { mapFontName } from '../../libfont/selection/font-selector'
import { FontStyle } from '../../libfont/font-types'
import { openStyle } from '../../libfont/open-face'

const FONT_NAME = 'Arial'

// In layout pixels.
const FONT_SIZE = 16
/**
 * Drawing, finding the clicked line and placing the input all use this height, so they stay
 * aligned if it changes.
 */
const LINE_HEIGHT = 32
const BASELINE = 22
const MARGIN = 16

/** Draws lines of text with the glyphs of a font; a line that is touched can be typed into. */
export class LinesView {
  private readonly place: HTMLElement
  private readonly canvas = platform.createCanvas(0, 0)
  private readonly onLineChanged: (index: number, text: string) => void
  private lines: readonly string[] = []
  private input: { readonly index: number; readonly element: HTMLInputElement } | undefined

  constructor(place: HTMLElement, onLineChanged: (index: number, text: string) => void) {
    this.place = place
    this.onLineChanged = onLineChanged
    this.canvas.style.cssText = 'display: block; background: #fff'
    this.canvas.addEventListener('click', event => this.openInput(Math.floor(event.offsetY / LINE_HEIGHT)))
    place.append(this.canvas)
    loadFontList([{ name: FONT_NAME }])
  }

  show(lines: readonly string[]): void {
    this.lines = lines
    // The callback draws the lines stored by then, so a late call still paints the newest text.
    loadFontsForText(lines.join('\n'), () => this.draw())
  }

  /** Tells what has been typed so far; typing may go on. */
  takeOverInput(): void {
    if (this.input) this.onLineChanged(this.input.index, this.input.element.value)
  }

  draw(): void {
    sizeCanvas(this.canvas, this.place.clientWidth, this.place.clientHeight)
    const context = this.canvas.getContext('2d')
    const family = mapFontName(FONT_NAME)?.family
    const font = family && openStyle(family, FontStyle.Regular)
    // Until the font can be opened nothing is painted.
    if (!context || !font) return
    context.scale(platform.screen.pixelRatio, platform.screen.pixelRatio)
    // A path of all lines would take seconds to fill.
    const visible = this.lines.slice(0, Math.ceil(this.place.clientHeight / LINE_HEIGHT))
    // The height is rounded up, so a line that is partly visible at the bottom is drawn too: 100
    // pixels show 4 lines.
    visible.forEach((line, index) => {
      let x = MARGIN
      context.beginPath()
      // Iterates over code points, so a character outside the basic plane isn't split into two
      // surrogates.
      for (const character of line) {
        const codePoint = character.codePointAt(0)!
        const face = findFace(font, codePoint)
        const glyph = face.glyphIndex(codePoint)
        // Depends on the face, because a fallback face can have another number of units per em.
        // With 2048 units, an advance of 1024 moves x by 8 pixels.
        const scale = FONT_SIZE / face.unitsPerEm
        traceOutline(face.outline(glyph), context, x, index * LINE_HEIGHT + BASELINE, scale)
        x += face.advance(glyph) * scale
      }
      context.fill()
    })
  }

  private openInput(index: number): void {
    const text = this.lines[index]
    // A click below the last line opens nothing. An empty line is a string too and can be opened.
    if (text === undefined) return
    const element = document.createElement('input')
    element.value = text
    element.style.cssText = `position: absolute; left: 0; top: ${index * LINE_HEIGHT}px; width: 100%;
      height: ${LINE_HEIGHT}px; padding: 0 ${MARGIN}px; border: 0; box-sizing: border-box; font: ${FONT_SIZE}px sans-serif`
    // Enter only removes the focus, so that both ways to finish typing go through the blur
    // handler.
    element.addEventListener('keydown', event => event.key === 'Enter' && element.blur())
    element.addEventListener('blur', () => {
      // Must come before `input` is cleared, because it reads the index and the text from there.
      this.takeOverInput()
      this.input = undefined
      element.remove()
    })
    this.input = { index, element }
    this.place.append(element)
    element.focus()
  }
}
