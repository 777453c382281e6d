import { expect, test } from 'vitest'
import { TestContainer } from '../paragraph/container.test-model'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { addHyperlink } from './add-hyperlink'

test.each([
  // selection             given                                  after
  ['a[bc]|d', { address: 'x' }, 'a{bc}|d'],
  ['a|[bc]d', { address: 'x' }, 'a{bc}|d'],
  ['a[b/c{d}e]|f', { address: 'x' }, 'a{b/cde}|f'],
  ['a{b[c}d]|e', { address: 'x' }, 'a{b}{cd}|e'],
  ['a[b{c]|d}e', { address: 'x' }, 'a{bc}|{d}e'],
  ['a{b[c]|d}e', { address: 'x' }, 'a{b}{c}|{d}e'],
  ['a[b¶]|', { address: 'x' }, 'a{b}|'],
  ['a|b', { address: 'x' }, 'a{x}|b'],
  ['a|b', { anchor: 'x' }, 'a{x}|b'],
  ['a|b', { address: 'x', text: 'y z' }, 'a{y z}|b'],
  ['a[b]|c', { address: 'x', text: 'y' }, 'a{y}|c'],
  ['a{b|c}d', { address: 'x', text: 'y' }, 'a{b}{y}|{c}d'],
  ['a|b', { address: '' }, 'a|b'],
])('%j becomes a hyperlink with %j', (before, given, after) => {
  const parent = new TestContainer()
  const paragraph = textParagraph(before, { parent })
  const link = addHyperlink(paragraph, given)
  expect(describe(paragraph).replaceAll('/', '')).toBe(after.replaceAll('/', ''))
  const style = parent.surroundings.styles.props.Hyperlink
  if (link) expect([...runsOf(link)].map(run => run.pr.RStyle)).toEqual([...runsOf(link)].map(() => style))
})
