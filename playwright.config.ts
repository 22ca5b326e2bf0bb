import { defineConfig } from '@playwright/test'
import { existsSync } from 'node:fs'
import { findBrowser, headlessBrowser } from './scripts/find-browser.mjs'

// Journeys go through with every service, not only with all that the demo service knows to say.
process.env.DEMO_ANSWERS ??= 'agreed'

export default defineConfig({
  testDir: 'journeys',
  testIgnore: '**/journeys/host/**',
  globalSetup: './journeys/setup.ts',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  workers: '75%',
  // A journey that passes at the second try is reported as flaky; one that fails twice has failed.
  retries: process.env.CI ? 1 : 0,
  // A busy machine is slow, not wrong.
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
    },
  },
})
