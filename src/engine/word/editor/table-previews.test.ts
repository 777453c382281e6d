/*
 * Checks that drawing the table style previews loads Calibri and no other font, whether that font
 * is set in the style defaults or in the default paragraph style.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { fontRegistry } from '../../common/libfont/font-registry'
import { allFonts } from '../text/props/run-fonts'
import { CRunProps } from '../text/props/run-props'
import { styleDefaultFields, styleFields } from '../text/styles/style-changes'
import './registrations'
import { WordEditor } from './word-editor'

test.each(['defaults', 'usual style'])('previews of tables load no other font than that of the %s', source => {
  resetEngine()
  installTestFonts()
  platform.createCanvas = (width, height) =>
    Object.assign(createCanvas(width, height), { style: {} }) as unknown as HTMLCanvasElement
  const editor = new WordEditor()
  const { styles } = editor.document.surroundings
  const props = new CRunProps({ RFonts: allFonts('Calibri') })
  if (source === 'defaults') styleDefaultFields.TextPr.set(styles, props)
  else styleFields.TextPr.set(styles.get(styles.props.Paragraph)!, props)
  // Reading `image` is what draws a preview. Without this loop over the getters no picture would
  // be drawn, and the font check below would have nothing to measure.
  for (const { image } of editor.zyl_getTableStylesPreviews(true)) expect(image).toMatch(/^data:image/)
  const loaded = fontRegistry.families.filter(family => family.findLoadedStyle(0))
  expect(loaded.map(({ name }) => name)).toEqual(['Calibri'])
})
