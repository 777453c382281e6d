const files = import.meta.glob<string>('./*.svg', { query: '?raw', import: 'default', eager: true })

const SYMBOL_PREFIX = 'icon-'

/** All symbols in one invisible picture, from which the icons of the page are drawn. */
export function IconSheet() {
  const symbols = Object.entries(files).map(([file, markup]) => {
    const name = file.replace(/^\.\/(.+)\.svg$/, '$1')
    return markup.replace('<svg', `<symbol id="${SYMBOL_PREFIX}${name}"`).replace('</svg>', '</symbol>')
  })
  return <svg className="icon-sheet" aria-hidden="true" dangerouslySetInnerHTML={{ __html: symbols.join('') }} />
}

/** The symbol of the file with that name. */
export function Icon({ name, className = 'svg-icon' }: { readonly name: string; readonly className?: string }) {
  return (
    <svg className={className} aria-hidden="true">
      <use href={`#${SYMBOL_PREFIX}${name}`} />
    </svg>
  )
}
