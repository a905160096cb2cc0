package example.xiangqi;

import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {}
