/*
 * Checks the patterns that `layers.ts` builds for forbidden and for needlessly long import paths,
 * and that its list of layers covers the folders below `src`. The patterns are tested on import
 * paths as text, so the paths needn't exist.
 */
import { expect, test } from 'vitest'
import { layerOf, moduleDirectories, roundaboutImports, upwardImports } from './layers.ts'

/**
 * `(?!)` never matches, so a directory without forbidden paths counts as open.
 */
const isClosed = (directory: string, written: string) => new RegExp(upwardImports(directory) ?? '(?!)').test(written)

// From `engine/word/text`, the folder `engine/word/blocks` is `../blocks`. The pattern wants a
// slash or the end after it, so `../blocks-of-text` passes.
test.each([
  ['engine/word/text', '../blocks/paragraph', true],
  ['engine/word/text/props', '../../blocks/paragraph', true],
  ['engine/word/text/props', '../blocks/paragraph', false], // This folder has the same name, but is in the same layer.
  ['engine/word/text', '../blocks-of-text', false],
  ['engine/word/text', '../../common/base/history', false],
  ['engine/common/base', '../editor', true],
  ['engine/cell/model', '../formula/parser', false],
  ['engine/cell/model', '../view/grid', true],
  ['engine/word/view', '../../../web-apps/apps/common/locale', true],
  ['web-apps/apps', '../../engine/word/view/page', false],
  ['engine/slide/api', '../../word/view/page', true], // Scripts run without a view.
  ['engine/slide/api', '../editor/presentation-editor', false],
  ['engine/common/charts/layout', '../data/chart-code', true],
])('in %s, importing %s is forbidden: %s', (directory, written, closed) => {
  expect(isClosed(directory, written)).toBe(closed)
})

// For `engine/common/base` the pattern refuses `../base`, `../../common` and `../../../engine`, as
// well as `./..` at the start and `/../` after a folder name.
test.each([
  ['../../common/editor/editor-base', true],
  ['../base/utf8', true],
  ['./../editor/editor-base', true],
  ['../input/../editor/editor-base', true],
  ['./history/history', false],
  ['../libfont/base/file', false],
  ['../base-of-text', false],
])('in common/base, the import path %s is longer than necessary: %s', (written, isRoundabout) => {
  expect(new RegExp(roundaboutImports('engine/common/base')).test(written)).toBe(isRoundabout)
})

// The path `src` is relative to the working directory, so this test has to run from the root of
// the repository.
test('every module belongs to a layer', () => {
  const strays = moduleDirectories('src').filter(directory => layerOf(directory) === undefined)
  expect(strays, 'folders to add to scripts/layers.ts').toEqual([])
})
