import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Icon } from '../icons/icon'

export interface ListItem<Value> {
  readonly caption: string
  readonly value: Value
}

interface LongListProps<Value> {
  readonly items: readonly ListItem<Value>[]
  readonly onChoose: (value: Value) => void
  /** Marked, and in sight when the list opens. */
  readonly current?: Value | undefined
  /** Shown in place of the caption where it gives something. */
  readonly draw?: (value: Value) => ReactNode
  /** For lists in which several can be chosen. */
  readonly markOf?: (value: Value) => 'on' | 'off' | 'partly'
  /** How many groups the entry lies in. */
  readonly depthOf?: (value: Value) => number
  /** Another button at the end of the row. */
  readonly endOf?: (value: Value) => ReactNode
}

/** In layout pixels, as the style sheet has it. */
const rowHeight = 44
/** Rows beyond the ones that show, for quick fingers. */
const spareRows = 10

const pressedOf = { on: true, off: false, partly: 'mixed' } as const

/** A list of any length: only the rows that show have elements. It scrolls with the page that it stands in. */
export function LongList<Value>(props: LongListProps<Value>) {
  const { items, onChoose, current, draw, markOf, depthOf, endOf } = props
  const list = useRef<HTMLUListElement>(null)
  const [shown, setShown] = useState({ first: 0, end: 2 * spareRows })
  const start = useRef(current === undefined ? -1 : items.findIndex(({ value }) => value === current))
  useLayoutEffect(() => {
    const element = list.current
    const scroller = element?.closest('.page-content')
    if (!element || !scroller) return undefined
    let isPlaced = start.current <= 0
    const update = () => {
      if (!isPlaced && scroller.clientHeight > 0) {
        isPlaced = true
        scroller.scrollTop = (start.current - 1) * rowHeight
      }
      const top = scroller.getBoundingClientRect().top - element.getBoundingClientRect().top
      const first = Math.max(0, Math.floor(top / rowHeight) - spareRows)
      const end = Math.ceil((top + scroller.clientHeight) / rowHeight) + spareRows
      setShown(before => (before.first === first && before.end === end ? before : { first, end }))
    }
    update()
    scroller.addEventListener('scroll', update, { passive: true })
    // A panel that is still to open has no height.
    const sizes = new ResizeObserver(update)
    sizes.observe(scroller)
    return () => {
      scroller.removeEventListener('scroll', update)
      sizes.disconnect()
    }
  }, [])
  return (
    <section className="rows">
      <ul ref={list} className="long-list" style={{ height: items.length * rowHeight }}>
        {items.slice(shown.first, shown.end).map(({ caption, value }, place) => {
          const mark = markOf?.(value) ?? (current === undefined ? undefined : value === current ? 'on' : 'off')
          const end = endOf?.(value)
          return (
            <li
              key={shown.first + place}
              className={end ? 'row-with-end' : undefined}
              style={{ top: (shown.first + place) * rowHeight }}
            >
              <button
                type="button"
                className="row"
                style={depthOf && { paddingInlineStart: 16 + 20 * depthOf(value) }}
                aria-pressed={mark && pressedOf[mark]}
                onClick={() => onChoose(value)}
              >
                <span className="row-title">{draw?.(value) ?? caption}</span>
                {mark === 'on' && <Icon name="check" />}
                {mark === 'partly' && <Icon name="less" />}
              </button>
              {end}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
