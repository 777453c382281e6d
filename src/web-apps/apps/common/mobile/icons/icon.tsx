const files = import.meta.glob<string>('./*.svg', { query: '?raw', import: 'default', eager: true })

const SYMBOL_PREFIX = 'icon-'

/** Invisible picture with the symbols of all icons. Each `Icon` on the page refers to one of them. */
export function IconSheet() {
  const symbols = Object.entries(files).map(([file, markup]) => {
    const name = file.replace(/^\.\/(.+)\.svg$/, '$1')
    return markup.replace('<svg', `<symbol id="${SYMBOL_PREFIX}${name}"`).replace('</svg>', '</symbol>')
  })
  return <svg className="icon-sheet" aria-hidden="true" dangerouslySetInnerHTML={{ __html: symbols.join('') }} />
}

/** Icon from the SVG file with the given name. */
export function Icon({ name, className = 'svg-icon' }: { readonly name: string; readonly className?: string }) {
  return (
    <svg className={className} aria-hidden="true">
      <use href={`#${SYMBOL_PREFIX}${name}`} />
    </svg>
  )
}
