interface Size {
  readonly width: number
  readonly height: number
}

/** A small page, in layout pixels of the strip. Its number stands below. */
export interface ThumbnailPlace extends Size {
  readonly x: number
  readonly y: number
}

export interface ThumbnailColumn {
  readonly width: number
  /** Above each page, and at the end. */
  readonly gap: number
  readonly labelHeight: number
}

/** Places small pages below each other. The longer side of each is as wide as the column. */
export function layOutThumbnails(
  pages: readonly Size[],
  { width: side, gap, labelHeight }: ThumbnailColumn,
): { readonly places: readonly ThumbnailPlace[]; readonly height: number } {
  let y = gap
  const places = pages.map(page => {
    const scale = side / Math.max(page.width, page.height)
    const [width, height] = [page.width, page.height].map(length => Math.max(Math.trunc(length * scale), 1)) as [
      number,
      number,
    ]
    const place = { x: Math.trunc((side - width) / 2), y, width, height }
    y += height + labelHeight + gap
    return place
  })
  return { places, height: y }
}
