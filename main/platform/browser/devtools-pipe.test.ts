/*
 * Checks that a throwing listener and broken JSON leave a later answer in the same chunk intact.
 */
import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import { DevtoolsPipe } from './devtools-pipe.ts'

test('an answer comes through although what came with it was odd', async () => {
  const output = new PassThrough()
  const pipe = new DevtoolsPipe(new PassThrough(), output)
  pipe.on('Page.odd', () => {
    throw new Error('nobody planned for this')
  })
  const answer = pipe.send('Browser.getVersion')
  // The first command of a new pipe gets id 1.
  output.write('{"method":"Page.odd"}\0{cut off\0{"id":1,"result":{"product":"a"}}\0')
  expect(await answer).toEqual({ product: 'a' })
})
