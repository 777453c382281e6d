import { useLayoutEffect, useRef, useState } from 'react'

export interface ListItem<Value> {
  readonly caption: string
  readonly value: Value
}

interface LongListProps<Value> {
  readonly items: readonly ListItem<Value>[]
  readonly onChoose: (value: Value) => void
}

/** In layout pixels, as the style sheet has it. */
const rowHeight = 44
/** Rows beyond the ones that show, for quick fingers. */
const spareRows = 10

/** A list of any length: only the rows that show have elements. It scrolls with the page that it stands in. */
export function LongList<Value>({ items, onChoose }: LongListProps<Value>) {
  const list = useRef<HTMLUListElement>(null)
  const [shown, setShown] = useState({ first: 0, end: 2 * spareRows })
  useLayoutEffect(() => {
    const { current } = list
    const scroller = current?.closest('.page-content')
    if (!current || !scroller) return undefined
    const update = () => {
      const top = scroller.getBoundingClientRect().top - current.getBoundingClientRect().top
      const first = Math.max(0, Math.floor(top / rowHeight) - spareRows)
      const end = Math.ceil((top + scroller.clientHeight) / rowHeight) + spareRows
      setShown(before => (before.first === first && before.end === end ? before : { first, end }))
    }
    update()
    scroller.addEventListener('scroll', update, { passive: true })
    return () => scroller.removeEventListener('scroll', update)
  }, [])
  return (
    <section className="rows">
      <ul ref={list} className="long-list" style={{ height: items.length * rowHeight }}>
        {items.slice(shown.first, shown.end).map(({ caption, value }, place) => (
          <li key={shown.first + place} style={{ top: (shown.first + place) * rowHeight }}>
            <button type="button" className="row" onClick={() => onChoose(value)}>
              <span className="row-title">{caption}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}
