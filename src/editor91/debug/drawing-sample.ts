/**
 * Developer page with texts in many scripts and styles, lines, hatches and marks, drawn in the same way as documents.
 * The address can end with the zoom, such as "#1.37".
 */

import { codePointsOf } from '../../engine/common/base/code-points'
import { PresetPattern } from '../../engine/common/base/constants/drawing-codes'
import { millimetresPerPixel } from '../../engine/common/base/constants/units'
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics, drawingSizeOf } from '../../engine/common/graphics/canvas-graphics'
import { registerDrawingMarks } from '../../engine/common/graphics/drawing-marks'
import { HatchPatternBrush } from '../../engine/common/graphics/hatch-pattern-brush'
import { Matrix2D } from '../../engine/common/graphics/matrix-2d'
import { OverlayCanvas } from '../../engine/common/graphics/overlay-canvas'
import { LineAlignment } from '../../engine/common/graphics/renderer-base'
import { TrackDrawer } from '../../engine/common/graphics/track-drawer'
import { loadFontList, noteTextChars } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import type { FontRecord } from '../../engine/common/libfont/font-types'
import { clustersWidth, drawClusters } from '../../engine/common/libfont/graphemes'
import { FontTextMeasurer } from '../../engine/common/libfont/text-measurer'

/**
 * The style is spread last, so that it overrides the two defaults: bold and italic are off unless
 * given.
 */
const font = (name: string, size: number, style: Partial<FontRecord> = {}): FontRecord => ({
  name,
  size,
  bold: false,
  italic: false,
  ...style,
})

const texts = [
  [font('Arial', 11), 'Latin: Sphinx of black quartz, judge my vow. 0123456789'],
  [font('Times New Roman', 11), 'Ğüçlü bir öğrenci; Příliš žluťoučký kůň; Ωμέγα; Щука'],
  [font('Arial', 11, { bold: true }), 'Bold: Sphinx of black quartz, judge my vow.'],
  [font('Times New Roman', 11, { italic: true }), 'Italic: Sphinx of black quartz, judge my vow.'],
  [font('Calibri', 11, { bold: true, italic: true }), 'Both: Sphinx of black quartz, judge my vow.'],
  [font('SimSun', 11), '中文：天地玄黄，宇宙洪荒。日月盈昃，辰宿列张。'],
  [font('SimSun', 11, { bold: true }), '粗体：寒来暑往，秋收冬藏。'],
  [font('Arial', 14), 'العربية: النص متصل، من اليمين إلى اليسار 123'],
  [font('Arial', 14), 'བོད་སྐད། བཀྲ་ཤིས་བདེ་ལེགས།'],
  [font('Arial', 11), 'Signs: ✓ ☑ ☐ ➢ ❖ → ⇒ ∑ ∞ ≤ ♪ ★ € ©'],
  [font('Arial', 14), 'Emoji: 😀 👍🏽 👨‍👩‍👧 ❤️ ❤ ☎︎ 1️⃣ 🇩🇪 ⌚ ✅ 🎉'],
  [font('Arial', 14), 'ภาษาไทย · हिन्दी क्षि। · বাংলা · தமிழ் · עברית'],
  [font('Wingdings', 11), '\uf0fc \uf0fe \uf0d8 \uf076 \uf0a7 \uf0e0 \uf06c'],
  [font('Arial', 7), 'Small: the quick brown fox jumps over the lazy dog and runs away 中文 العربية'],
] as const

// The following lengths are in mm.
const width = 130
/**
 * This height is fixed, while a further text moves the shapes and marks down by 8 mm. The lowest
 * of those now ends at 162, so a new row needs a larger height.
 */
const height = 166
const margin = 8
const lineHeight = 8
/** Left edge of the area beside the texts, in which only lines are drawn. */
const linesOnly = 122
/**
 * With 14 texts this is 8 + 14 * 8 = 120. The positions of the shapes, tracks and marks below are
 * counted from here.
 */
const textBottom = margin + texts.length * lineHeight

const measurer = new FontTextMeasurer()

/**
 * Shapes a text and draws it from x, unless it runs from right to left. Such a text ignores x and
 * is set to end 2 mm before the area for lines, at 120.
 */
function drawText(graphics: CanvasGraphics, textFont: FontRecord, text: string, x: number, y: number): void {
  // The measurer is shared by all texts, so the font must be set before each shaping.
  measurer.setFont(textFont)
  const { clusters, direction } = measurer.shape(codePointsOf(text))
  // Cluster widths are relative to the font size. A width of 4.5 at size 14 gives 63 mm, so the
  // text starts at 122 - 2 - 63 = 57.
  const start = direction === 'rtl' ? linesOnly - 2 - clustersWidth(clusters) * textFont.size : x
  drawClusters(clusters, graphics, start, y, textFont.size)
}

/** Draws a table of texts with hairlines between them. */
function drawTexts(graphics: CanvasGraphics): void {
  texts.forEach(([textFont, text], index) => {
    const top = margin + index * lineHeight
    drawText(graphics, textFont, text, margin + 2, top + 5.5)
    // The line is at the top of its row, so the last row gets its lower line after the loop. It
    // runs past the text into the area for lines.
    graphics.drawHorizontalLine(LineAlignment.After, top, margin, width - 2, 0)
  })
  graphics.drawHorizontalLine(LineAlignment.After, textBottom, margin, width - 2, 0.05)
  for (const x of [margin, linesOnly - 1]) graphics.drawVerticalLine(LineAlignment.After, x, margin, textBottom + 5, 0)
}

/**
 * Draws slanted and turned text, a curve, a double line and hatches below the table. Both
 * transforms are enclosed in a saved state, since otherwise everything after them would be turned
 * as well.
 */
function drawShapes(graphics: CanvasGraphics): void {
  const top = textBottom + 8
  graphics.saveState()
  // Turns by 0.3 radians, about 17 degrees, and moves the origin to 12, 128. The text and line
  // that follow use coordinates in this turned system.
  graphics.transform(Math.cos(0.3), Math.sin(0.3), -Math.sin(0.3), Math.cos(0.3), margin + 4, top)
  drawText(graphics, font('Arial', 12), 'Slanted text 斜', 0, 5)
  graphics.drawHorizontalLine(LineAlignment.After, 6, 0, 32, 0.3)
  graphics.restoreState()

  graphics.saveState()
  // A quarter turn: a point x, y lands at 58 - y, 128 + x. The text at 0, 5 therefore starts at
  // 53, 128 and runs down the page.
  graphics.transform(0, 1, -1, 0, margin + 50, top)
  drawText(graphics, font('Arial', 12), 'Turned text', 0, 5)
  graphics.drawHorizontalLine(LineAlignment.After, 6, 0, 30, 0)
  graphics.restoreState()

  graphics.setPenWidth(500)
  // The curve is drawn off the pixel grid. The grid is switched on again right after it, because
  // the straight lines rely on it to stay sharp.
  graphics.setIntegerGrid(false)
  graphics.beginPath()
  graphics.moveTo(margin + 56, top + 20)
  graphics.curveTo(margin + 60, top - 10, margin + 70, top + 40, margin + 76, top + 5)
  graphics.stroke()
  graphics.setIntegerGrid(true)
  graphics.drawDoubleHorizontalLine(LineAlignment.After, top + 27, margin + 56, margin + 76, 0.5)

  const hatches = ['diagCross', 'wave', 'pct25', 'horzBrick', 'dkUpDiag', 'sphere'] as const
  hatches.forEach((name, index) => {
    const brush = new HatchPatternBrush(PresetPattern[name])
    brush.setColors(40, 70, 140, 255, 225, 232, 245, 255)
    const { context } = graphics
    // Six squares of 10 mm in rows of three, with 1 mm between them. For index 4 the column and
    // row are both 1, which gives 99, 139.
    graphics.rect(margin + 80 + (index % 3) * 11, top + Math.floor(index / 3) * 11, 10, 10)
    // The brush only provides a tile, so the pattern is set on the canvas context itself and fills
    // the path just traced.
    context.fillStyle = context.createPattern(brush.getCanvas(), 'repeat') ?? ''
    context.fill()
  })
}

function drawMarks(graphics: CanvasGraphics): void {
  const top = textBottom + 32
  // The two markers are in the left margin, beside rows one and two and beside rows three and
  // four.
  graphics.drawLockMarker('other', 4, margin, margin + lineHeight * 2)
  graphics.drawLockMarker('own', 4, margin + lineHeight * 2, margin + lineHeight * 4)
  graphics.drawLockFrame('other', margin + 56, top + 2, 20, 8)
  graphics.drawAnchorIcon(margin + 80, top)
  graphics.drawBracketMark(margin + 92, top, 8, { opensRight: true, selected: false })
  graphics.drawBracketMark(margin + 106, top, 8, { opensRight: false, selected: true })
  graphics.drawLabelBox({
    fontName: 'Arial',
    fontSize: 9,
    text: 'Footer',
    x: 0,
    y: height - 2,
    below: false,
    fromRight: true,
  })
}

/** Draws the marks for changing drawings. They are usually on an overlay, but here on the page itself. */
function drawTracks(): void {
  // The canvas has device pixels, but the tracks expect CSS pixels, so the ratio is divided out.
  // Together with the size in mm, this rectangle tells the drawer how to convert lengths.
  const page = { left: 0, top: 0, right: canvas.width / devicePixelRatio, bottom: canvas.height / devicePixelRatio }
  const tracks = new TrackDrawer(new OverlayCanvas(canvas), () => ({ ...page, width, height }))
  // The points below are already in mm of the page, so they need no transform.
  const identity = new Matrix2D()
  const top = textBottom + 26
  tracks.drawSelectionRect(margin, top, 12, 8)
  tracks.drawAdjustmentHandle(identity, margin + 18, top + 2, false)
  tracks.drawAdjustmentHandle(identity, margin + 18, top + 8, true)
  tracks.drawControlPoints(identity, { x: margin + 26, y: top + 4, after: { x: margin + 32, y: top + 1 } })
  const triangle = [
    { x: margin + 22, y: top + 7 },
    { x: margin + 30, y: top + 7 },
    { x: margin + 26, y: top + 11 },
  ]
  tracks.drawPointPolygon(triangle, identity)
  // The same triangle again, 10 mm to the right: its first corner moves from x = 30 to 40.
  tracks.drawPolylineTrack(triangle, new Matrix2D().translate(10, 0))
  // The values 0 to 3 are all the combinations of two flags, drawn 8 mm apart.
  for (const flags of [0, 1, 2, 3]) tracks.drawStateIcon(flags, margin + flags * 8, height - 8)
}

/**
 * Sizes the canvas for the zoom and draws the whole page from the start. The tracks come last,
 * because they go onto the same canvas and must lie over the rest.
 */
function draw(): void {
  // A zoom that is missing, zero or not a number counts as 1.
  const zoom = Number(location.hash.slice(1)) || 1
  const toPixels = zoom / millimetresPerPixel
  sizeCanvas(canvas, width * toPixels, height * toPixels)
  const context = canvas.getContext('2d')
  if (!context) return
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  const graphics = new CanvasGraphics(context, drawingSizeOf(canvas, zoom))
  drawTexts(graphics)
  drawShapes(graphics)
  drawMarks(graphics)
  drawTracks()
}

installPlatform(pagePlatform)
// Both answers are true, as otherwise the lock and anchor marks could be left out.
registerDrawingMarks({ isLockShown: () => true, areAnchorsShown: () => true })
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: draw })
const canvas = document.createElement('canvas')
// The texts are announced before loading starts, since the fonts named in the list need not cover
// all their scripts and signs.
for (const [, text] of texts) noteTextChars(text)
// The canvas is added to the page once the fonts are loaded.
loadFontList(
  texts.map(([{ name }]) => ({ name })),
  () => {
    draw()
    // The zoom is watched only from here on. A change before this point is not lost, because
    // draw() reads the address itself.
    window.addEventListener('hashchange', draw)
    document.body.append(canvas)
  },
)
