import { expect, test } from 'vitest'
import { BarScroll } from './bar-hiding'

test('the bar hides when the user scrolls down, returns when the user scrolls up, and stays at the top', () => {
  const scroll = new BarScroll()
  expect([5, 10, 7, 0, -5, -10, -7].map(offset => scroll.scrolled(offset, 44))).toEqual([
    'hide',
    'hide',
    'show',
    undefined,
    'show',
    'show',
    'show',
  ])
})

test.each([
  ['visible', [10, 5]],
  ['hidden', [5, 10]],
])('a %s bar stays as it is while the user scrolls sideways', (_name, offsets) => {
  const scroll = new BarScroll()
  for (const offset of offsets) scroll.scrolled(offset, 44)
  const last = offsets.at(-1)!
  expect([last + 0.4, last, last - 0.4].map(offset => scroll.scrolled(offset, 44))).toEqual(Array(3).fill(undefined))
})

test('the bar stays hidden when the user scrolls on after the document has moved by itself', () => {
  const scroll = new BarScroll()
  expect([scroll.scrolled(500, 44), scroll.resized(1000, 456), scroll.scrolled(466, 44)]).toEqual([
    'hide',
    undefined,
    'hide',
  ])
})

test('the bar stays as it is when the document is pulled beyond its end and moves back', () => {
  const scroll = new BarScroll()
  scroll.resized(1000)
  expect(scroll.scrolled(980, 44)).toBe('hide')
  scroll.resized(956)
  expect([990, 1020, 956].map(offset => scroll.scrolled(offset, 44))).toEqual(Array(3).fill(undefined))
  expect(scroll.scrolled(950, 44)).toBe('show')
  scroll.resized(1000, 1000)
  expect(scroll.scrolled(1005, 44)).toBe(undefined)
})

test('the bar stays, or returns, if the document fits into the view without it', () => {
  const scroll = new BarScroll()
  scroll.resized(44)
  expect([scroll.scrolled(10, 44), scroll.resized(500), scroll.scrolled(20, 44)]).toEqual([
    undefined,
    undefined,
    'hide',
  ])
  expect([scroll.resized(1), scroll.resized(0), scroll.resized(0)]).toEqual([undefined, 'show', undefined])
})

test('while the user draws, the toolbar is visible and stays so afterwards', () => {
  const scroll = new BarScroll()
  expect(scroll.scrolled(100, 56)).toBe('hide')
  expect(scroll.keepBar(true)).toBe('show')
  expect([scroll.scrolled(200, 56), scroll.keepBar(false), scroll.scrolled(300, 56)]).toEqual([
    undefined,
    undefined,
    'hide',
  ])
})
