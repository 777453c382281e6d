import { existsSync, globSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { sourceRoot } from './pages'

const root = join(sourceRoot, '..')
/** All guides to the code. The guide for apps is left out, because it names addresses instead of source files. */
const guides = globSync(['README.md', 'docs/!(embedding).md', 'src/**/README.md'], { cwd: root })
const fileNames = new Set(globSync('{src,scripts}/**/*.{ts,tsx}', { cwd: root }).map(path => path.split('/').at(-1)))

/** Folders to which file paths in the guides can be relative, besides the folder of the guide. */
const bases = ['.', 'src', 'src/engine', 'src/engine/common', 'src/web-apps/apps']

/** Whether a guide names an existing file or folder. File names without a folder can be anywhere. */
function exists(guide: string, name: string): boolean {
  if (!name.includes('/')) return fileNames.has(name)
  return [dirname(guide), ...bases].some(base => ['', '.ts'].some(end => existsSync(join(root, base, name + end))))
}

test.each(guides)('all files and links in %s exist', guide => {
  const text = readFileSync(join(root, guide), 'utf8').replace(/^```.*?^```/gms, '')
  const named = Array.from(text.matchAll(/`([\w-]+(?:[./][\w-]+)*)\/?`/g), ([, name = '']) => name)
  const paths = named.filter(name => /\/|\.tsx?$/.test(name) && !name.startsWith('name.'))
  const links = Array.from(text.matchAll(/\]\((?!https?:|#)([^)#]+)/g), ([, link = '']) => link)
  expect([
    ...paths.filter(name => !exists(guide, name)),
    ...links.filter(link => !existsSync(join(root, dirname(guide), link))),
  ]).toEqual([])
})

test.each(guides)('functions that %s names with their file are in that file', guide => {
  const text = readFileSync(join(root, guide), 'utf8')
  const named = Array.from(text.matchAll(/`(\w+)`(?: in | \()`([\w./-]+\/[\w-]+\.tsx?)`/g))
  const missing = named.filter(([, name = '', path = '']) => {
    const base = [dirname(guide), ...bases].find(folder => existsSync(join(root, folder, path)))
    return base === undefined || !readFileSync(join(root, base, path), 'utf8').includes(name)
  })
  expect(missing.map(([reference]) => reference)).toEqual([])
})
