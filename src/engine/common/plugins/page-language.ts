/** The language that the address of a page names, such as "de-DE"; "en-EN" when it names none. */
export function pageLanguage(address: string): string {
  const language = /[?&]lang=([^&#]*)/.exec(address)?.[1] ?? ''
  if (language.length === 2) return `${language.toLowerCase()}-${language.toUpperCase()}`
  return language.length === 5 ? language : 'en-EN'
}
