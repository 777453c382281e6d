export { generateFiles as setup } from '../scripts/generated-files.ts'
