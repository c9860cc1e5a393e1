import { parseArgs } from 'node:util'
import { startAccountService } from './account-service.ts'

/** Started by hand or by `npm start`: prints its address on the first line and runs until it is ended. */
const { values } = parseArgs({ options: { port: { type: 'string' }, file: { type: 'string' } } })

const service = await startAccountService({
  ...(values.port && { port: Number(values.port) }),
  ...(values.file && { file: values.file }),
})
console.log(service.url)
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => process.exit(0))
