/**
 * Developer page with the markers of a list with nine levels, and with bullets from symbol fonts. None of them may
 * appear as an empty box.
 */

import { AutoNumberScheme, BulletType } from '../../engine/common/base/constants/drawing-codes'
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { FontStyle } from '../../engine/common/libfont/font-types'
import { CListDefinition, CListDefinitionProps } from '../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../engine/word/text/numbering/list-level'
import { drawListMarker } from '../../engine/word/text/numbering/list-marker-drawing'
import { parseLevelText } from '../../engine/word/text/numbering/level-text'
import { CListNumberingCalc } from '../../engine/word/text/numbering/numbering-calc'
import { NumberingFormat } from '../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../engine/word/text/numbering/numbering-table'
import { drawBullet, measureBullet } from '../../engine/word/text/numbering/shape-bullets'
import { listRef } from '../../engine/word/text/props/list-ref'
import { allFonts } from '../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../engine/word/text/props/run-props'

/**
 * Number format and text of each level; the index is the level, counted from 0. In the text, %1
 * stands for the number of level 0 and %9 for that of level 8, so the third entry joins the
 * numbers of the first three levels.
 */
const levels = [
  ['decimal', '%1.'],
  ['lowerLetter', '%2)'],
  ['upperRoman', '%1.%2.%3'],
  ['decimalZero', '%4'],
  ['chineseCountingThousand', '%5、'],
  ['decimalEnclosedCircle', '%6'],
  ['ordinalText', '%7:'],
  ['russianUpper', '(%8)'],
  ['hebrew1', '%1-%9'],
] as const satisfies readonly (readonly [keyof typeof NumberingFormat, string])[]

/** Characters that documents use as bullets, with the name of their font. */
const bullets = [
  ['Symbol', '\uf0b7 \uf0a8 \uf0de \uf0d7 \uf0be'],
  ['Wingdings', '\uf0a7 \uf0d8 \uf076 \uf0fc \uf071 \uf06e \uf06c \uf0e0 \uf0a8 \uf046 \uf04a'],
  ['Wingdings 2', '\uf050 \uf052 \uf0a3'],
  ['Wingdings 3', '\uf07d \uf075 \uf070'],
  ['Courier New', 'o'],
  ['Webdings', '\uf061 \uf034'],
  ['Arial', '\uf0b7 • – ►'],
] as const

const schemes = ['alphaLcParenBoth', 'romanUcPeriod', 'arabicDbPlain', 'circleNumWdBlackPlain', 'ea1ChsPeriod'] as const

const textFont = 'Arial'
const textSize = 11
/**
 * In mm, as are the positions passed to the drawing functions.
 */
const lineHeight = 7
const widthMm = 180
const heightMm = 150
/**
 * The canvas is asked for as 180 * 5 = 900 by 150 * 5 = 750 pixels.
 */
const pixelsPerMm = 5

function drawList(graphics: CanvasGraphics, x: number, top: number): void {
  // The index of an entry becomes its level, so the order of the entries matters.
  const Levels = levels.map(
    ([format, text], level) =>
      new CListLevel({ Format: NumberingFormat[format], LvlText: parseLevelText(text, level) }),
  )
  // The list refers to its definition by id, and the calculation gets only the table, so both have
  // to be added to it.
  const table = new CNumberingTable()
  const definition = new CListDefinition(new CListDefinitionProps({ Levels }))
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  table.add(definition)
  table.add(list)

  // One calculation serves all lines, because it counts on from one paragraph to the next. The
  // lines have to be processed from top to bottom.
  const calc = new CListNumberingCalc(table)
  const props = new CRunProps({ RFonts: allFonts(textFont), FontSize: textSize })
  // Each level gets two lines, 18 in all, so the second shows how its number counts on.
  levels
    .flatMap((_, level) => [level, level])
    .forEach((level, line) => {
      const numPr = listRef(list.id, level)
      // The same reference before and after means a paragraph whose numbering has no tracked
      // change.
      const item = { numPr, numPrBefore: numPr, reviewInfo: undefined, isEmptySectionEnd: false }
      const numbers = calc.processParagraph(item)?.current ?? []
      drawListMarker({ list, level, numbers, props }, graphics, x + 5 * level, top + line * lineHeight)
    })
}

function drawBullets(graphics: CanvasGraphics, x: number, top: number): void {
  const firstRun = new CRunProps({ RFonts: allFonts(textFont), FontSize: textSize })
  const label = (text: string, line: number): void => {
    // Set again for each label, since the bullets drawn in between may leave another font in the
    // graphics.
    graphics.setFontByName(textFont, textSize, FontStyle.Regular)
    graphics.fillText(text, x, top + line * lineHeight)
  }
  bullets.forEach(([font, characters], line) => {
    label(font, line)
    // Bullets stand 6 mm apart, to the right of the font name. With x = 80 the eleven Wingdings
    // characters reach from 108 to 168, within the 180 mm of the canvas.
    characters.split(' ').forEach((character, column) => {
      const bullet = { type: BulletType.character, character, font }
      drawBullet({ bullet, firstRun, number: 1 }, graphics, x + 28 + 6 * column, top + line * lineHeight)
    })
  })
  schemes.forEach((scheme, index) => {
    const line = bullets.length + 1 + index
    label(scheme, line)
    const bullet = { type: BulletType.number, scheme: AutoNumberScheme[scheme] }
    let left = x + 45
    // Includes numbers with two digits, which some schemes build in another way than single ones.
    for (const number of [1, 2, 10, 11]) {
      drawBullet({ bullet, firstRun, number }, graphics, left, top + line * lineHeight)
      // Markers differ in width, so the next one starts 3 mm after the measured end of this one,
      // not in a fixed column.
      left += measureBullet({ bullet, firstRun, number }) + 3
    }
  })
}

installPlatform(pagePlatform)
const canvas = document.body.appendChild(document.createElement('canvas'))

/**
 * May run more than once, as fonts arrive, so it sizes the canvas and paints everything from the
 * start each time.
 */
function draw(): void {
  sizeCanvas(canvas, widthMm * pixelsPerMm, heightMm * pixelsPerMm)
  const context = canvas.getContext('2d')
  if (!context) return
  // Read back after sizing, because the canvas may have more real pixels than were asked for, as
  // on dense screens.
  const { width, height } = canvas
  const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm })
  graphics.setBrushColor(0, 0, 0, 255)
  drawList(graphics, 8, 12)
  drawBullets(graphics, 80, 12)
}

const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
// The font settings have to be in place before loading starts. With draw as refreshView, the page
// can be painted again after the first time.
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: draw })
loadFontsForText('', draw)
