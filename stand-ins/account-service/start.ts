import { parseArgs } from 'node:util'
import { startAccountService } from './account-service.ts'

/** Started by hand it prints its address on the first line; `npm start` is sent it. Runs until it is ended. */
const { values } = parseArgs({ options: { port: { type: 'string' }, file: { type: 'string' } } })

const service = await startAccountService({
  ...(values.port && { port: Number(values.port) }),
  ...(values.file && { file: values.file }),
})
if (process.send) process.send(service.url)
else console.log(service.url)
// Started by another program, it doesn't outlive that one, however it ended.
for (const end of ['SIGINT', 'SIGTERM', 'disconnect'] as const) process.on(end, () => process.exit(0))
