import { expect } from 'vitest'
import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CNoteContent } from '../sections/notes/note-content'

/** Checks that each part of a note is shown once, in order, not before the page of its reference, and not over text. */
export function checkNotes(document: Document): void {
  const { footnotes, endnotes, pages } = document
  for (const manager of [footnotes, endnotes]) {
    const shown = new Map<CNoteContent, number[]>()
    for (const page of pages.keys()) {
      for (const { note, part } of manager.partsOn(page)) {
        expect(note.columns[part]?.page).toBe(page)
        const { run } = note.getNoteReference()!
        const line = run.paragraph!.lines.findIndex(({ notes }) => notes.includes(note.owner!.reference!))
        const from = run.paragraph!.parts.find(({ firstLine, lastLine }) => firstLine <= line && line <= lastLine)
        expect(from!.page).toBeLessThanOrEqual(page)
        shown.set(note, [...(shown.get(note) ?? []), part])
      }
    }
    // Each column has its own order of notes.
    expect(new Set([...shown.keys()].map(({ id }) => id))).toEqual(new Set(manager.notes.map(({ id }) => id)))
    for (const [note, parts] of shown) expect(parts).toEqual([...note.columns.keys()])
  }
  for (const column of document.columns) {
    // If a high footer leaves little room, only the first line of a page fits.
    if (column.fullLimit - column.y < 25) continue
    const top = footnotes.limitBetween(column.page, column.x, column.xLimit)
    // Lines of rotated text have their own coordinate system.
    const upright = paragraphsOf({ content: document.content.slice(column.first, column.last + 1) }).filter(
      ({ parent }) => !containerOf(parent)?.transform,
    )
    const lines = upright.flatMap(paragraph =>
      paragraph.parts
        .filter(({ page, column: index, lastLine, firstLine }) => {
          return page === column.page && index === column.column && firstLine <= lastLine
        })
        .map(({ y, lastLine }) => y + paragraph.lines[lastLine]!.baseline),
    )
    expect(Math.max(0, ...lines)).toBeLessThanOrEqual(top + 0.01)
  }
}
