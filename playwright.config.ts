import { defineConfig } from '@playwright/test'
import { existsSync } from 'node:fs'
import { workers } from './build/workers'
import { findBrowser, headlessBrowser } from './scripts/find-browser.mjs'

// The demo service leaves out all fields that aren't in docs/openapi.json: the client mustn't need them.
process.env.DEMO_ANSWERS ??= 'agreed'

export default defineConfig({
  testDir: 'journeys',
  testIgnore: '**/journeys/host/**',
  globalSetup: './journeys/setup.ts',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  workers,
  // If a test passes at the second try, it is reported as flaky.
  retries: process.env.CI ? 1 : 0,
  // Long enough for a busy machine.
  timeout: 600_000,
  expect: { timeout: 60_000 },
  reporter: 'list',
  outputDir: 'test-results',
  use: {
    viewport: { width: 1280, height: 800 },
    actionTimeout: 60_000,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: existsSync(headlessBrowser) ? headlessBrowser : findBrowser(),
      args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
      // Without a language, Chromium calls files with Chinese names "download".
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    },
  },
})
