package app.livoza.steadyclock

import android.os.SystemClock
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class SteadyClockModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("LivozaSteadyClock")

    Function("now") { SystemClock.elapsedRealtime().toDouble() }
  }
}
