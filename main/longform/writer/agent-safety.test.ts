import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { hostSystem } from '../../files/local-paths.ts'
import { selfCheckCommand } from '../prompts/self-check.ts'
import { type AgentSurroundings, toolRefusal } from './agent-safety.ts'

const home = realpathSync(mkdtempSync(join(tmpdir(), 'agent-safety-')))
const [dir, outside] = [join(home, '작업 폴더'), join(home, 'outside')]
/** Written like a folder on another computer, where the work may lie too. */
const shared = hostSystem === 'win32' ? dir : `/${dir}`
const surroundings: AgentSurroundings = {
  dir,
  system: hostSystem,
  ffmpegPath: join(home, 'tools', 'ffmpeg'),
  ffprobePath: join(home, 'tools', 'ffprobe'),
  selfCheck: selfCheckCommand,
}

beforeAll(() => {
  for (const folder of [join(dir, 'inner'), join(dir, '.tlw'), outside]) mkdirSync(folder, { recursive: true })
  const film = Buffer.from('\0\0\0 ftypisom')
  for (const name of ['a.mp4', '원본 b.mp4', 'inner/c.mp4']) writeFileSync(join(dir, name), film)
  writeFileSync(join(dir, 'sheet.jpg'), Buffer.from([0xff, 0xd8, 0xff, 0xe0]))
  writeFileSync(join(outside, 'secret.mp4'), film)
  writeFileSync(join(dir, 'playlist.mp4'), `ffconcat version 1.0\nfile '${outside}/secret.mp4'\n`)
})
afterAll(() => rmSync(home, { recursive: true }))

const refusalOf = (command: string) => toolRefusal('Bash', { command }, surroundings)

it.each([
  selfCheckCommand,
  `"${surroundings.ffmpegPath}" -y -ss 12.5 -i "a.mp4" -frames:v 1 check.jpg 2>&1`,
  `ffmpeg -v error -ss 00:01:02 -i "${join(dir, '원본 b.mp4')}" -frames:v 1 -q:v 2 '${join(dir, '장면 1.jpg')}'`,
  'ffmpeg -i a.mp4 -t 60 -vf "fps=1/10, scale=320:-1,tile=4x4" -frames:v 1 sheet2.jpg >/dev/null 2>&1',
  `ffmpeg -i a.mp4 -vf "select='not(mod(n\\,100))',hflip,crop=iw/2:ih:0:0" -frames:v 1 x.png; ffmpeg -i x.png y.webp`,
  `ffmpeg -y -i a.mp4 -i inner/c.mp4 \\\n  -filter_complex "[0:v]scale=-1:360[l];[1:v]scale=-1:360[r];[l][r]hstack=inputs=2[v]" \\\n  -map "[v]" -frames:v 1 both.jpg`,
  'ffmpeg -i a.mp4 -frames:v 1 b.jpg\nffmpeg -i sheet.jpg -i b.jpg -filter_complex vstack -map 0:v c.jpg',
  `"${surroundings.ffprobePath}" -v error -show_entries format=duration -of csv=p=0 a.mp4 && ffprobe -show_streams a.mp4`,
])('makes pictures of scenes: %s', async (command) => {
  expect(await refusalOf(command)).toBeNull()
})

const one = 'ffmpeg -i a.mp4 -frames:v 1'

it.each([
  // Other programs.
  '',
  'ls',
  `${selfCheckCommand}; id`,
  `${one} b.jpg\nid`,
  `${one} b.jpg; id`,
  `${one} b.jpg & id`,
  `${one} b.jpg | tee x`,
  `${one} "$(id)".jpg`,
  `${one} \`id\`.jpg`,
  `FFREPORT=file=x.jpg ${one} b.jpg`,
  // The shell reads \\" as a part of the text, so that the quotation marks pair up differently.
  'ffmpeg "a\\" "; id; " "b\\"',
  // Files elsewhere, by their path, through a link or by an address.
  `${one} ${outside}/x.jpg`,
  `${one} ../outside/x.jpg`,
  `${one} inner/../../x.jpg`,
  `${one} ~/x.jpg`,
  `${one} > x.jpg`,
  `${one} file:${outside}/x.jpg`,
  `${one} -f image2 tcp://127.0.0.1:1/x.jpg`,
  `ffmpeg -i file:${outside}/secret.mp4 b.jpg`,
  `ffmpeg -i "concat:a.mp4|${outside}/secret.mp4" b.jpg`,
  `ffmpeg -i "subfile,,start,0,end,0,,:${outside}/secret.mp4" b.jpg`,
  'ffmpeg -i "way-out/%d.jpg" b.jpg',
  'ffmpeg -pattern_type glob -i "*/*.jpg" b.jpg',
  'ffmpeg -i playlist.mp4 b.jpg',
  'ffmpeg -f concat -safe 0 -i list.txt b.jpg',
  `ffmpeg -f lavfi -i "movie=${outside}/secret.mp4" b.jpg`,
  `ffprobe ${outside}/secret.mp4`,
  'ffprobe -o x.jpg a.mp4',
  // Films and data of the project, which nothing may write over.
  `${one} "원본 b.mp4"`,
  `${one} plan.json`,
  `${one} .tlw/x.jpg`,
  `${one} -y -f mp4 b.jpg`,
  'ffmpeg -dump_attachment:t "" -i a.mp4',
  // Options and filters that read, write or load code.
  ...['-vstats_file', '-progress', '-passlogfile', '-filter_script:v', '-/filter:v', '-attach', '-fpre'].map(
    (option) => `${one} ${option} x b.jpg`,
  ),
  `${one} -report b.jpg`,
  ...[
    'frei0r=./x',
    'hflip,movie=x',
    'scale=1:1, movie=x',
    'hflip;movie=x',
    'subtitles=x.srt',
    'drawtext=textfile=plan.json',
    'metadata=print:file=x',
    'scale=/w=plan.json',
    'scale=w=1:/h=plan.json',
    'select=1\\\\,movie=x',
  ].map((filter) => `${one} -vf '${filter}' b.jpg`),
  `${one} -af ladspa=file=./x b.jpg`,
])('runs nothing else: %s', async (command) => {
  expect(await refusalOf(command)).not.toBeNull()
})

it.each<[string, Readonly<Record<string, string>>, boolean]>([
  ['Read', { file_path: 'plan.json' }, true],
  ['Read', { file_path: join(dir, 'sheet.jpg') }, true],
  ['Read', { file_path: join(outside, 'secret.mp4') }, false],
  ['Read', {}, false],
  // The agent program finds the same file there.
  ['Read', { file_path: ` ${join(outside, 'secret.mp4')}` }, false],
  ['Write', { file_path: '~/x.txt' }, false],
  ['Read', { file_path: `${shared}/plan.json` }, true],
  ['Grep', { pattern: 'wow', path: `/${outside}` }, false],
  ['Write', { file_path: join(dir, 'inner', '새 글.txt') }, true],
  ['Edit', { file_path: join(dir, 'plan.json') }, true],
  ['Edit', { file_path: '../x.txt' }, false],
  ['Write', { file_path: join(dir, 'playlist.mp4') }, false],
  ['Write', { file_path: join(dir, 'x.so') }, false],
  ['Write', { file_path: join(dir, '.tlw', 'project.json') }, false],
  ['Glob', { pattern: '**/*.{txt,json}' }, true],
  ['Glob', { pattern: 'inner/*', path: dir }, true],
  ['Glob', { pattern: '/home/**' }, false],
  ['Glob', { pattern: '{/home,x}/*' }, false],
  ['Grep', { pattern: '../wow', path: join(dir, 'inner') }, true],
  ['Grep', { pattern: 'wow', path: home }, false],
  ['Grep', { pattern: 'wow', path: '--pre=x' }, false],
  ['Grep', { pattern: 'wow', path: '~' }, false],
  ['Glob', { pattern: '*', path: `\t${outside}` }, false],
  ['WebFetch', { url: 'https://example.com' }, false],
])('%s with %j: %s', async (tool, input, isAllowed) => {
  expect((await toolRefusal(tool, input, surroundings)) === null).toBe(isAllowed)
})

it('follows no link out of the folder', async () => {
  const link = join(dir, 'way-out')
  symlinkSync(outside, link, 'junction')
  const asked: readonly (readonly [string, Readonly<Record<string, string>>])[] = [
    ['Bash', { command: `${one} way-out/x.jpg` }],
    ['Bash', { command: `${one} way-out/../x.jpg` }],
    ['Bash', { command: 'ffmpeg -i way-out/secret.mp4 b.jpg' }],
    ['Read', { file_path: join(link, 'secret.mp4') }],
    ['Write', { file_path: join(link, 'x.txt') }],
    ['Glob', { pattern: 'way-out/*' }],
    ['Grep', { pattern: 'wow', path: link }],
  ]
  for (const [tool, input] of asked) {
    expect([input, await toolRefusal(tool, input, surroundings)]).not.toEqual([input, null])
  }
})
