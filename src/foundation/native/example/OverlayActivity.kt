package com.talvoran.mobile

import android.app.Activity
import android.os.Bundle
import com.facebook.react.ReactApplication
import com.facebook.react.bridge.LifecycleEventListener
import com.facebook.react.interfaces.fabric.ReactSurface
import com.facebook.react.uimanager.UIManagerHelper
import com.facebook.react.uimanager.common.UIManagerType

/**
 * The hint over Android's keyboard settings. `AppHelperModule.openOverlayActivity` starts this
 * activity from the main activity, and `closeOverlayActivity` finishes it.
 */
class OverlayActivity : Activity() {
    private val reactHost get() = checkNotNull((application as ReactApplication).reactHost)
    private var surface: ReactSurface? = null

    override fun onCreate(savedInstanceState: Bundle?) {
        super.onCreate(savedInstanceState)
        val component = intent.getStringExtra("component")
        // Only the app may open the hint. An activity that Android restores lacks the app's state.
        if (savedInstanceState != null || component == null) return finish()
        surface = reactHost.createSurface(this, component, intent.getBundleExtra("props")).also {
            setContentView(it.view)
            it.start()
        }
    }

    /**
     * React Native's renderer, which is paused together with the main activity. Only the renderer
     * is resumed here: resuming the whole `reactHost` would set `AppState` to "active", and the app
     * would close the hint.
     */
    private val renderer: LifecycleEventListener?
        get() = reactHost.currentReactContext?.let {
            UIManagerHelper.getUIManager(it, UIManagerType.FABRIC) as? LifecycleEventListener
        }

    override fun onResume() {
        super.onResume()
        renderer?.onHostResume()
    }

    override fun onPause() {
        super.onPause()
        renderer?.onHostPause()
    }

    override fun onDestroy() {
        super.onDestroy()
        surface?.stop()
    }
}
