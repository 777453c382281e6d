import { expect, test, vi } from 'vitest'
import { BottomPanes } from './bottom-panes'
import { CoverHolder, type SlideCover } from './slide-cover'

const key = {} as KeyboardEvent

test('a preview ends with any key, another slide or a change to its slide; a show hears of them', () => {
  const holder = new CoverHolder()
  const endings: readonly (() => void)[] = [
    () => holder.keyDown(key),
    () => holder.stopPreview(),
    () => holder.slideChanged(2, true),
    () => (holder.cover = { stop() {} }),
  ]
  for (const end of endings) {
    const preview = { stop: vi.fn<() => void>() }
    holder.cover = preview
    holder.slideChanged(1, false)
    expect(preview.stop).not.toHaveBeenCalled()
    end()
    expect(preview.stop).toHaveBeenCalledTimes(1)
  }
  const show = { keyDown: () => true, slideChanged: vi.fn<(index: number) => void>(), stop: vi.fn<() => void>() }
  holder.cover = show satisfies SlideCover
  for (const end of endings.slice(0, 3)) end()
  expect(show.slideChanged).toHaveBeenCalledWith(2)
  expect(show.stop).not.toHaveBeenCalled()
})

test('effects push the notes up when they grow, and give them their room when they shrink', () => {
  const panes = new BottomPanes(25)
  panes.showAnimation(true)
  expect([panes.notes, panes.animation]).toEqual([25, 45])
  panes.moveAnimationSplitter(60)
  expect([panes.notes, panes.animation]).toEqual([25, 60])
  panes.moveAnimationSplitter(40)
  expect([panes.notes, panes.animation]).toEqual([45, 40])
  panes.showAnimation(false)
  expect(panes.height).toBe(45)
  panes.showAnimation(true)
  expect(panes.height).toBe(85)
})
