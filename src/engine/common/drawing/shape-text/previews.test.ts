/*
 * Checks data that previews rely on: the lines and outlines of warped text, the ids in the picture
 * table, and the fonts gathered from a first paragraph. The engine is reset and the test fonts are
 * installed anew before each test, so the order of the tests doesn't matter.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunFonts, fontNamed } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import '../../../word/text/registrations'
import { resetEngine } from '../../base/reset-engine'
import { createDefaultTheme } from '../format/default-theme'
import { createShapeText } from '../objects/shape/shape-copy'
import { collectFirstParagraphFonts } from './first-fonts'
import { type ImageBoxTable, loadImageBoxTable } from './image-box-table'
import { createTextArtPresetPreview } from './text-art-preview'
import { textArtStyles } from './text-art-styles'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('the preview of a text warp has as many lines as the warp needs', () => {
  const colorContext = { theme: createDefaultTheme() }
  const linesOf = (form: string) => createTextArtPresetPreview(form, colorContext).getParagraphs().length
  expect(['textButton', 'textDeflateInflate', 'textWave1'].map(linesOf)).toEqual([3, 2, 1])
  const { shownText } = createTextArtPresetPreview('textWave1', colorContext)
  expect(shownText?.warp?.outlines.length).toBe(5)
})

test('the table of preview pictures has one entry for each text art style', () => {
  const owner: { imageBoxes?: ImageBoxTable } = {}
  // The loader stores the table in the object passed to it, which is why the field is read from
  // there afterwards.
  loadImageBoxTable(owner)
  const entries = owner.imageBoxes!.Data.flatMap(({ Data }) => Data.flatMap(item => item.Data))
  // Comparing arrays also checks the order, so a duplicate, missing or misplaced id fails here.
  expect(entries.map(({ Id }) => Id)).toEqual([...textArtStyles().keys()])
})

test('the fonts of the first paragraph are collected without empty names', () => {
  // Arial is named twice and the East Asian name is empty, so one new entry is expected.
  const RFonts = new CRunFonts({ Latin: fontNamed('Arial'), CS: fontNamed('Arial'), EastAsia: fontNamed('') })
  const content = createShapeText()
  Object.assign(content.content[0]!, { pr: new CParagraphProps({ DefaultRunPr: new CRunProps({ RFonts }) }).share() })
  // Calibri must survive, because fonts are added to the given set.
  const fonts = new Set(['Calibri'])
  collectFirstParagraphFonts(fonts, { content })
  expect([...fonts]).toEqual(['Calibri', 'Arial'])
})
