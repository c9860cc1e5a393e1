/*
 * Makes WAV sound from a text, spoken by espeak-ng where that works and otherwise hummed by code
 * here. Either result is treated as a head of 44 bytes followed by 16-bit mono samples, and
 * soundSeconds counts on that layout. The voice's name does no more than choose a pitch.
 */
import { spawn } from 'node:child_process'

const sampleRate = 22_050
const bytesBeforeSamples = 44

/** Speaks the text with the speech program of this computer, or else hums it: one short tone for each character. */
export async function speak(text: string, speed: number, voice: string): Promise<Buffer> {
  // Gives 30 to 79, the same for the same name: "a" has code 97, 97 % 50 is 47, so its pitch is
  // 77.
  const pitch = 30 + ([...voice].reduce((sum, character) => sum + character.charCodeAt(0), 0) % 50)
  const args = ['-v', 'ko', '-s', String(Math.round(165 * speed)), '-p', String(pitch), '--stdout', text]
  const spoken = await runSpeechProgram(args)
  return spoken ? withLengths(spoken) : hum(text, speed, pitch)
}

export function soundSeconds(wave: Buffer): number {
  // Byte 24 holds the sample rate, and a sample takes two bytes: 44,144 bytes at 22,050 Hz are 1
  // second.
  return (wave.length - bytesBeforeSamples) / (wave.readUInt32LE(24) * 2)
}

function runSpeechProgram(args: readonly string[]): Promise<Buffer | null> {
  return new Promise((resolve) => {
    const child = spawn('espeak-ng', args, { stdio: ['ignore', 'pipe', 'ignore'], windowsHide: true })
    const chunks: Buffer[] = []
    child.stdout.on('data', (chunk: Buffer) => chunks.push(chunk))
    // Resolves with null instead of rejecting, which is what sends speak to the hum.
    child.on('error', () => resolve(null))
    child.on('close', (code) => {
      const wave = Buffer.concat(chunks)
      resolve(code === 0 && wave.length > bytesBeforeSamples ? wave : null)
    })
  })
}

/** A program that writes into a pipe cannot know the length when it writes the head. */
function withLengths(wave: Buffer): Buffer {
  // The first length leaves out the 8 bytes up to and including itself; the second counts the
  // samples alone. Both are written into the given buffer.
  wave.writeUInt32LE(wave.length - 8, 4)
  wave.writeUInt32LE(wave.length - bytesBeforeSamples, 40)
  return wave
}

function hum(text: string, speed: number, pitch: number): Buffer {
  // At speed 1 a character lasts 3,087 samples, or 0.14 seconds.
  const perCharacter = Math.round((sampleRate * 0.14) / speed)
  const characters = [...text]
  const samples = Buffer.alloc(perCharacter * characters.length * 2)
  for (const [index, character] of characters.entries()) {
    // The buffer starts as zeros, so a skipped space remains as silence of full length.
    if (/\s/.test(character)) continue
    const frequency = 120 + pitch * 2 + ((character.codePointAt(0) ?? 0) % 12) * 12
    for (let at = 0; at < perCharacter; at += 1) {
      // Rises from 0 to 1 and falls back within each character, so that tones meet without a
      // click.
      const loudness = Math.sin((Math.PI * at) / perCharacter)
      const value = 6000 * loudness * Math.sin((2 * Math.PI * frequency * at) / sampleRate)
      samples.writeInt16LE(Math.round(value), (index * perCharacter + at) * 2)
    }
  }
  return Buffer.concat([waveHead(samples.length), samples])
}

function waveHead(length: number): Buffer {
  const head = Buffer.alloc(bytesBeforeSamples)
  head.write('RIFF', 0)
  head.writeUInt32LE(length + bytesBeforeSamples - 8, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(sampleRate, 24)
  head.writeUInt32LE(sampleRate * 2, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(length, 40)
  return head
}
