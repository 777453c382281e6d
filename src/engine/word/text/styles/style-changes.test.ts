/*
 * Checks that recorded style changes can be undone and redone without loss. A collection with the
 * built-in styles goes through random edits, and its state before and after them is kept as
 * written bytes and compiled formatting. Undoing everything must give the first state, redoing
 * everything the second. The styles left at the end are also written and read back.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { History, useHistory } from '../../../common/base/history/history'
import { MemoryStream } from '../../../common/base/memory-stream'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { compileStyleProps } from './compile-style-props'
import { addDefaultStyles } from './default-styles'
import { importStyle } from './import-style'
import { InterfaceStyle } from './interface-style'
import { styleDefaultFields, styleFields } from './style-changes'
import { CStyleCollection } from './style-collection'
import { CWordStyleProps, StyleType } from './style-props'

function bytesOf(styles: CStyleCollection): Uint8Array {
  const stream = new MemoryStream()
  styles.writeRecord(stream)
  for (const style of styles.items) style.writeRecord(stream)
  return stream.getData().slice()
}

/**
 * The collection caches compiled results, so this comparison also fails if undo or redo leaves
 * outdated ones behind.
 */
const compileAll = (styles: CStyleCollection) =>
  styles.items.map(style => JSON.stringify(compileStyleProps(styles, style.id, style.type).toObject()))

function changeAtRandom(styles: CStyleCollection, random: Random): void {
  // Each call draws again, so a style can become its own base or close a loop of base styles.
  const any = () => random.pick(...styles.items)!
  const TextPr = new CRunProps({ Bold: random.pick(true, false, undefined), FontSize: random.pick(7, 8, undefined) })
  const ParaPr = new CParagraphProps({ KeepNext: random.pick(true, false, undefined) })
  // The choices are functions, so only the picked one runs.
  random.pick(
    () => styleFields.TextPr.set(any(), TextPr),
    () => styleFields.ParaPr.set(any(), ParaPr),
    () => styleFields.BasedOn.set(any(), random.pick(any().id, undefined)),
    () => styleFields.Name.set(any(), `name ${random.below(9)}`),
    () => styleDefaultFields.TextPr.set(styles, TextPr),
    () => styleDefaultFields.Paragraph.set(styles, any().id),
    () => styles.remove(any()),
    () => {
      const link = new InterfaceStyle({ type: StyleType.Character, TextPr })
      // The names come from the same small set as the renaming above, so an import can meet an
      // existing style and update it.
      const fields = { name: `name ${random.below(9)}`, basedOn: any().props.Name, TextPr, ParaPr, link }
      importStyle(styles, new InterfaceStyle(fields), { followLink: random.pick(true, false) })
    },
  )()
}

test('undoing and redoing random changes restores the written bytes and the formatting', () => {
  const history = useHistory(new History())
  const styles = new CStyleCollection()
  addDefaultStyles(styles)
  const random = new Random(4)
  // Taken after the built-in styles are added and before the first history point, so undoing must
  // stop here and keep those styles.
  const states = [[bytesOf(styles), compileAll(styles)]]
  // Makes 60 history points with 5 changes each, 300 changes in all.
  for (let round = 0; round < 60; round++) {
    history.createPoint()
    for (let i = 0; i < 5; i++) changeAtRandom(styles, random)
  }
  states.push([bytesOf(styles), compileAll(styles)])

  history.undo({ all: true })
  expect([bytesOf(styles), compileAll(styles)]).toEqual(states[0])
  // Repeats until a call reports nothing more to redo.
  while (history.redo().length > 0);
  expect([bytesOf(styles), compileAll(styles)]).toEqual(states[1])

  for (const { props } of styles.items) {
    const stream = new MemoryStream()
    props.write(stream)
    expect(new CWordStyleProps().read(new BinaryStreamReader(stream.getData())).isEqual(props, true)).toBe(true)
  }
})
