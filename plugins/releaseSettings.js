// @ts-check
const { writeFile } = require('node:fs/promises');
const { join } = require('node:path');
const { CodeGenerator, withAppBuildGradle, withDangerousMod } = require('expo/config-plugins');
const { projectSettings } = require('../buildSettings');

/**
 * Asked before the first task: a wrong setting would show after minutes of compiling, or to members. The two tasks don't
 * count the settings among what they depend on, and would leave an earlier release's JavaScript as it is.
 */
const GRADLE = `gradle.taskGraph.whenReady { graph ->
    def packages = ['packageRelease', 'packageReleaseBundle'].findAll { graph.hasTask("\${project.path}:\${it}") }
    if (packages) {
        def check = (['node', 'scripts/checkRelease.js', "\${rootDir}/build-settings.json"] + packages).execute(null, rootDir.parentFile)
        def problems = check.err.text
        if (check.waitFor() != 0) throw new GradleException(problems)
        ['createBundleReleaseJsAndAssets', 'createReleaseUpdatesResources'].each {
            tasks.getByName(it).outputs.upToDateWhen { false }
        }
    }
}`;

/**
 * Notes with which settings the Android project was made, and has Gradle refuse a release that is told others.
 *
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
module.exports = (config) =>
  withDangerousMod(
    withAppBuildGradle(config, (project) => {
      // Takes the place of what an earlier "expo prebuild" wrote.
      project.modResults.contents = CodeGenerator.mergeContents({
        src: project.modResults.contents,
        newSrc: GRADLE,
        tag: 'release-refusal',
        anchor: /^dependencies \{/,
        offset: 0,
        comment: '//',
      }).contents;
      return project;
    }),
    [
      'android',
      async (project) => {
        const file = join(project.modRequest.platformProjectRoot, 'build-settings.json');
        await writeFile(file, JSON.stringify(projectSettings(process.env), null, 2));
        return project;
      },
    ],
  );
