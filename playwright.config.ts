/*
 * Runs the journey tests in parallel and names the results folder after PORT, so that runs on
 * different ports do not overwrite each other's results.
 */
import { defineConfig } from '@playwright/test';
import { launchOptions } from './tools/chromium.js';

export default defineConfig({
  testDir: 'tests/journeys',
  testMatch: '*.journey.ts',
  outputDir: `test-results/journeys-${process.env.PORT ?? 'all'}`,
  fullyParallel: true,
  forbidOnly: true,
  workers: '75%',
  retries: process.env.CI ? 2 : 0,
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: 'list',
  use: { launchOptions: launchOptions(), screenshot: 'only-on-failure', actionTimeout: 20_000 },
});
